const { readFileSync } = require("node:fs");
const transformer = require("@expo/metro-config/babel-transformer");

/** These scripts are not run by the app: it gets them as text, to put them into a page of their own. */
const isText = /[\\/](mermaid\.min|[^\\/]+\.page)\.js$/;

/** With nothing but ASCII in it, a text takes half the room in memory and on phones. */
const toAscii = (script) =>
  script.replace(/[^\0-\x7f]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, "0")}`);

/** One file names all icons. This way each runs when it is first drawn, not all of them before anything is. */
const hasIcons = /\bsrc[\\/]ui[\\/]icons\.ts$/;
const toLateIcons = (script) =>
  script.replace(
    /^export \{ default as (\w+) \} from (".+");$/gm,
    "Object.defineProperty(exports, '$1', { enumerable: true, get: () => require($2).default });",
  );

module.exports = {
  ...transformer,
  getCacheKey: (options) => transformer.getCacheKey(options) + readFileSync(__filename, "utf8"),
  transform(file) {
    if (isText.test(file.filename))
      return transformer.transform({ ...file, src: `export default ${JSON.stringify(toAscii(file.src))};` });
    return transformer.transform(hasIcons.test(file.filename) ? { ...file, src: toLateIcons(file.src) } : file);
  },
};
