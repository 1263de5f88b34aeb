import { globSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const wish = "//# allFunctionsCalledOnLoad\n";

/**
 * Has browsers that know this wish compile a script whole, beside the page's own work and while it still arrives.
 * Otherwise each function holds the page up when it is first called, and the first screens call thousands.
 */
export function compileEarly(folder: string): void {
  for (const file of globSync("_expo/static/js/web/*.js", { cwd: folder })) {
    const path = join(folder, file);
    writeFileSync(path, wish + readFileSync(path, "utf8"));
  }
}
