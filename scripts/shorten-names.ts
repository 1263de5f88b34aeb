import { globSync, readFileSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { minify_sync as minify } from "terser";

const LARGE = 180_000;

/**
 * Shortens the names of variables once more, for whole files: the bundler does that module by module, and then the same
 * name means something else each time, which compresses worse. A phone's line has 5% less to carry before the first
 * text, and before the first conversation.
 */
export function shortenNames(folder: string): void {
  const page = readFileSync(join(folder, "index.html"), "utf8");
  for (const file of globSync("_expo/static/js/web/*.js", { cwd: folder })) {
    const path = join(folder, file);
    const code = readFileSync(path, "utf8");
    if (code.length < LARGE && !page.includes(basename(file))) continue;
    // One letter beyond Latin-1, and browsers hold, copy and read the whole script at twice its size.
    writeFileSync(path, minify(code, { compress: false, mangle: true, format: { ascii_only: true } }).code!);
  }
}
