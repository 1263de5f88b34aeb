import { copyFileSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { iconByExtension } from "../src/ui/file-icons/icon-by-extension.ts";

/** Takes the drawings of the file icons, and their licence, from the package that they are published in. */
const icons = join(import.meta.dirname, "../src/ui/file-icons");
const source = join(import.meta.dirname, "../node_modules/material-icon-theme");
/** Two of them are nearly white, and would not be seen on a light page. */
const drawing = (name: string) =>
  readFileSync(join(source, "icons", `${name}.svg`), "utf8")
    .trim()
    .replace(/#eceff1|#cfd8dc/g, "#90a4ae");

const drawings = { _default: drawing("file") } as Record<string, string>;
for (const name of new Set(iconByExtension.values())) drawings[name] = drawing(name);

writeFileSync(join(icons, "drawings.json"), `${JSON.stringify(drawings, null, 2)}\n`);
copyFileSync(join(source, "LICENSE"), join(icons, "drawings.LICENSE"));
