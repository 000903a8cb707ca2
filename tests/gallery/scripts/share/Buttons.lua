return function(view) end
