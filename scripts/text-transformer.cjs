const { readFileSync } = require("node:fs");
const { join } = require("node:path");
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

module.exports = {
  ...transformer,
  getCacheKey: (options) => transformer.getCacheKey(options) + readFileSync(__filename, "utf8") + icons,
  transform(file) {
    if (isText.test(file.filename))
      return transformer.transform({ ...file, src: `export default ${JSON.stringify(toAscii(file.src))};` });
    return transformer.transform({ ...file, src: toOwnIcons(file.src) });
  },
};
