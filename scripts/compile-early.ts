import { globSync, readFileSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";

const wish = "//# allFunctionsCalledOnLoad\n";

/**
 * Has browsers that know this wish compile a script whole, beside the page's own work. Otherwise each function holds the
 * page up when it is first called, and the first workspace calls thousands. What the first screen waits for is left
 * alone: it would come later.
 */
export function compileEarly(folder: string): void {
  const page = readFileSync(join(folder, "index.html"), "utf8");
  for (const file of globSync("_expo/static/js/web/*.js", { cwd: folder })) {
    if (page.includes(basename(file))) continue;
    const path = join(folder, file);
    writeFileSync(path, wish + readFileSync(path, "utf8"));
  }
}
