/**
 * The style runtime's own plugin marks a style as dependent on the theme only where the theme's name stands in it, so
 * on phones `const { colors } = theme` or a shared helper leaves the style in the old theme. This marks every style
 * of a function of the theme. It stands after that plugin.
 */
const THEME = 0;
const MARK = "uni__dependencies";

module.exports = ({ types: t }) => {
  const mark = (dependencies) => t.objectProperty(t.identifier(MARK), t.arrayExpression(dependencies));

  function markStyle(style) {
    if (t.isArrowFunctionExpression(style) && !t.isBlockStatement(style.body)) {
      style.body = markStyle(style.body);
      return style;
    }
    if (t.isFunction(style)) return style;
    if (!t.isObjectExpression(style))
      return t.objectExpression([t.spreadElement(style), mark([t.numericLiteral(THEME)])]);
    const own = style.properties.find((property) => t.isIdentifier(property.key, { name: MARK }));
    if (!own) style.properties.push(mark([t.numericLiteral(THEME)]));
    else if (!own.value.elements.some(({ value }) => value === THEME)) own.value.elements.push(t.numericLiteral(THEME));
    return style;
  }

  return {
    name: "themed-styles",
    visitor: {
      CallExpression({ node }) {
        const [styles] = node.arguments;
        if (!t.matchesPattern(node.callee, "StyleSheet.create") || !t.isFunction(styles) || !styles.params.length)
          return;
        const result = t.isBlockStatement(styles.body)
          ? styles.body.body.find((statement) => t.isReturnStatement(statement))?.argument
          : styles.body;
        if (!t.isObjectExpression(result)) return;
        for (const property of result.properties)
          if (t.isObjectProperty(property)) property.value = markStyle(property.value);
      },
    },
  };
};
