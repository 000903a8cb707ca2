-- All of it is in the template.
return function() end
