const { join } = require("node:path");
const { getDefaultConfig } = require("expo/metro-config");

// The libraries as they come: what the app's own configuration leaves out of them is to the app's credit.
const config = getDefaultConfig(__dirname);
config.watchFolders = [join(__dirname, "../../node_modules")];
module.exports = config;
