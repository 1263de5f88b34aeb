import { appendFile, mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { git } from "../world/checkouts/git.ts";

const picture = "iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAEElEQVR4nGP4z8AARAwQCgAf7gP9i18U1AAAAABJRU5ErkJggg==";

/** Leaves changes of every kind in a checkout of the demo project, not committed: a moved file, a deleted one, and so on. */
export async function changeEveryKindOfFile(folder: string, changedLines = 0): Promise<void> {
  const place = (path: string) => join(folder, path);
  if (changedLines > 0) await changeManyLines(folder, changedLines);
  await git(folder, ["mv", "test/tip.test.js", "test/tips.test.js"]);
  await rm(place("icon.svg"));
  await writeFile(place("receipts/menu.png"), Buffer.from(picture, "base64"));
  await writeFile(place("receipts/office.csv"), "who;what;cents\r\nAna;Soup;650\r\nBen;Two coffees;740\r\n");
  await appendFile(
    place("test/tips.test.js"),
    '\ntest("nobody tips less than nothing", () => assert.ok(addTip(0) >= 0));\n',
  );
}

/** In a hundred files. Half of the lines go, and as many take their place. */
async function changeManyLines(folder: string, changedLines: number): Promise<void> {
  const files = 100;
  const lines = Math.ceil(changedLines / files / 2);
  const write = async (price: number) => {
    for (let file = 1; file <= files; file += 1) {
      const dishes = Array.from(
        { length: lines },
        (_, line) =>
          `  { dish: "No. ${line + 1}", cents: ${price + ((file * 37 + line * 11) % 900)} }, // Evening ${file}`,
      );
      const text = `export const evening${file} = [\n${dishes.join("\n")}\n];\n`;
      await writeFile(join(folder, `evenings/evening-${file}.js`), text);
    }
  };
  await mkdir(join(folder, "evenings"));
  await write(100);
  await git(folder, ["add", "evenings"]);
  await git(folder, ["commit", "--quiet", "--message", "Write down every evening"]);
  await write(1000);
}
