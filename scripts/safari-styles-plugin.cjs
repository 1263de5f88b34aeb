/**
 * Safari knows whether a text can be selected by the prefixed name alone, so in pages every style that says it says it
 * twice. React Native for the web does the same for styles that come past it, but most don't.
 */
const NAME = "userSelect";
const TWIN = "WebkitUserSelect";

module.exports = ({ types: t }) => ({
  name: "safari-styles",
  visitor: {
    ObjectProperty(path, { file }) {
      const { filename = "", caller } = file.opts;
      const isInPage = !caller?.platform || caller.platform === "web";
      if (!isInPage || /[\\/]node_modules[\\/]/.test(filename)) return;
      if (!t.isIdentifier(path.node.key, { name: NAME }) || !path.parentPath.isObjectExpression()) return;
      path.insertAfter(t.objectProperty(t.identifier(TWIN), t.cloneNode(path.node.value)));
    },
  },
});
