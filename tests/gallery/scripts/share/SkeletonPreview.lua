-- Every skeleton of a list, with all its animations. The view does it all by itself.
return function() end
