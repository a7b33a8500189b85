-- What the client calls when an exception reaches its log.
Log = {}

function Log.showexception(text, folder)
    logwarn("an exception: " .. text)
end

function G_ShowException(text, folder)
    Log.showexception(text, folder)
end
