const { createElement } = require("react");

/**
 * Draws an icon of the library in a page. There the library itself makes a component of each line of an icon, through three
 * others; lists have hundreds of them. What the lines share they have from the element around them.
 */
function PageIcon(props) {
  const { icon, size = 24, color = "currentColor", strokeWidth = 2, fill = "none", ref, ...others } = props;
  const names = [icon.name, ...(icon.aliases ?? [])].map((name) => `lucide-${name}`);
  return createElement(
    "svg",
    {
      ref,
      xmlns: "http://www.w3.org/2000/svg",
      width: size,
      height: size,
      viewBox: "0 0 24 24",
      fill,
      stroke: color,
      strokeWidth,
      strokeLinecap: "round",
      strokeLinejoin: "round",
      className: ["lucide", ...names].join(" "),
      ...others,
    },
    icon.node.map(([tag, attributes]) => createElement(tag, attributes)),
  );
}

module.exports = { __esModule: true, default: PageIcon };
