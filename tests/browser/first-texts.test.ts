/*
 * Checks that the built main script mentions no translation key outside the small first catalog.
 * Keys are found as text in the built code, whole or as the beginning of a template string, and
 * compared with the flattened keys of both catalogs.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, inject, test } from "vitest";
import { en } from "../../src/i18n/catalogs/en.ts";
import { firstEnglish } from "../../src/i18n/english.web.ts";

/** Without what i18next adds for plurals and the like. */
const listKeys = (texts: object, path = ""): string[] =>
  Object.entries(texts).flatMap(([key, text]) =>
    typeof text === "string" ? path + key.replace(/_\w+$/, "") : listKeys(text, `${path}${key}.`),
  );

test("the page's first file names no text that comes later", () => {
  const folder = join(inject("pages").app, "_expo/static/js/web");
  const code = readFileSync(
    join(
      folder,
      readdirSync(folder).find((file) => /^main-.*\.js$/.test(file))!,
    ),
    "utf8",
  );
  const named = new Set(code.match(/(?<=["'`])[a-z]\w*(?:\.\w+)+(?=["'`])/gi));
  // The beginnings of keys that are put together.
  const begun = [...new Set(code.match(/(?<=`)[a-z]\w*\.(?:\w+\.)*(?=\$\{)/gi))];
  // A template such as `a.b.${x}` counts as naming every key that starts with a.b.
  const isNamed = (key: string) => named.has(key) || begun.some((beginning) => key.startsWith(beginning));
  const first = new Set(listKeys(firstEnglish));
  expect(first.size).toBeGreaterThan(0);
  // If the patterns found nothing, the last check would pass without having tested anything.
  expect([...first].some(isNamed)).toBe(true);
  expect(listKeys(en).filter((key) => !first.has(key) && isNamed(key))).toEqual([]);
});
