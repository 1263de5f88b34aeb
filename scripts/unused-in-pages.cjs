// Stands in for what metro.config.cjs leaves out of pages, and answers the few who ask for it all the same.
function makeNone() {
  return () => {
    throw new Error("Pages make no JSON schemas.");
  };
}

module.exports = {
  __esModule: true,
  // A schema that can't be compiled is given back as it is, and reads the same. Plugins may try.
  compile: (schema) => schema,
  createToJSONSchemaMethod: makeNone,
  createStandardJSONSchemaMethod: makeNone,
  isNativeTabTrigger: () => false,
};
