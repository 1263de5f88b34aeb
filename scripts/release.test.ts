import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

const read = (file: string) => readFileSync(join(import.meta.dirname, "..", file), "utf8");

// An app offers to update a host only where the two have different versions.
test("a release has one version wherever it is named", () => {
  const [, newest] = /^## (\S+)/m.exec(read("CHANGELOG.md"))!;
  const named = ["package.json", "package-lock.json", "app.json"].map(
    (file) => /"version": "(.*)"/.exec(read(file))![1],
  );
  expect(named).toEqual([newest, newest, newest]);
});
