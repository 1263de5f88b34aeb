const { join } = require("node:path");
const { getDefaultConfig } = require("expo/metro-config");
const app = require("../../metro.config.cjs");

// The libraries are packed as the app packs them.
const config = getDefaultConfig(__dirname);
config.watchFolders = [join(__dirname, "../../node_modules")];
config.resolver.resolveRequest = app.resolver.resolveRequest;
config.transformer.getTransformOptions = app.transformer.getTransformOptions;
module.exports = config;
