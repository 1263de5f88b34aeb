const { readFileSync } = require("node:fs");
const { dirname, join, resolve } = require("node:path");
const { runInNewContext } = require("node:vm");
const transformer = require("@expo/metro-config/babel-transformer");

/** These scripts are not run by the app: it gets them as text, to put them into a page of their own. */
const isText = /[\\/](mermaid\.min|[^\\/]+\.page)\.js$/;

/** With nothing but ASCII in it, a text takes half the room in memory and on phones. */
const toAscii = (script) =>
  script.replace(/[^\0-\x7f]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, "0")}`);

/**
 * One file names all icons, and importing it would bring all of them along. This way each comes with the code that
 * draws it, and runs when it is first drawn.
 */
const iconImport = /^import \{([^}]*)\} from "(?:@\/ui|\.\.?)\/icons";$/gm;
const iconsFile = join(__dirname, "../src/ui/icons.ts");
const icons = readFileSync(iconsFile, "utf8");
const iconFiles = new Map(
  Array.from(icons.matchAll(/^export \{ default as (\w+) \} from (".+");$/gm), ([, name, file]) => [name, file]),
);
/** Lines stay where they were, or reports of errors would name others. */
const toOwnIcons = (script) =>
  script.replace(iconImport, (all, names) =>
    names
      .split(",")
      .filter((each) => each.trim())
      .map((each) => {
        const [name, alias = name] = each.trim().split(" as ");
        return `import ${alias} from ${iconFiles.get(name)};`;
      })
      .join(" ")
      .concat("\n".repeat(all.split("\n").length - 1)),
  );

/**
 * Plugins name their icons as they run, so they get the whole library: some 2,000 modules, all of which would run for one
 * icon. As a text they are read at once, and only an icon that is asked for becomes a component.
 */
const library = join(__dirname, "../node_modules/lucide-react-native/package.json");
const allIcons = /[\\/]lucide-react-native[\\/]dist[\\/]esm[\\/]icons[\\/]index\.mjs$/;
function toOneText({ filename, src }) {
  const folder = dirname(resolve(__dirname, "..", filename));
  const found = {};
  for (const [, name, file] of src.matchAll(/default as (\w+) \} from '(.+)'/g)) {
    const [, icon] = /__iconData = (\{.*?\n\});/s.exec(readFileSync(join(folder, file), "utf8"));
    found[name] = runInNewContext(`(${icon})`);
  }
  return `const { default: toIcon } = require("../createLucideIcon.mjs");
const icons = JSON.parse(${JSON.stringify(JSON.stringify(found))});
exports.__esModule = true;
for (const name of Object.keys(icons)) {
  let icon;
  Object.defineProperty(exports, name, { enumerable: true, get: () => (icon ??= toIcon(icons[name])) });
}`;
}

module.exports = {
  ...transformer,
  // The text of all icons depends on files that the bundler doesn't know of.
  getCacheKey: (options) =>
    [transformer.getCacheKey(options), readFileSync(__filename, "utf8"), icons, readFileSync(library, "utf8")].join(),
  transform(file) {
    if (isText.test(file.filename))
      return transformer.transform({ ...file, src: `export default ${JSON.stringify(toAscii(file.src))};` });
    if (allIcons.test(file.filename)) return transformer.transform({ ...file, src: toOneText(file) });
    return transformer.transform({ ...file, src: toOwnIcons(file.src) });
  },
};
