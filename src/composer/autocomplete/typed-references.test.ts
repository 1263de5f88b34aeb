/*
 * Traces the text at the caret through the finders and then the replacers. The caret is written
 * into each sample as a bar, and the finders' results go straight into the replacers, so start and
 * end offsets are checked by the text that comes out.
 */
import { expect, test } from "vitest";
import {
  applyFileMentionReplacement,
  applySlashCommandReplacement,
  findActiveFileMention,
  findActiveSlashCommand,
} from "./typed-references";

/** The caret stands at "|". */
function read(written: string) {
  // Measured before the bar is taken out, so the index also holds for the text without it: "/re|v"
  // gives "/rev" and 3.
  const cursorIndex = written.indexOf("|");
  return { text: written.replace("|", ""), cursorIndex };
}

test.each([
  ["/|", "start", ""],
  ["  /re|", "inline", "re"],
  ["fix\n/re|", "inline", "re"],
  ["/re|v", "start", "re"],
  ["path/to|", undefined, undefined],
  ["/review now|", undefined, undefined],
  ['"/re|', undefined, undefined],
  ["/a/b|", undefined, undefined],
])("%j holds a command at %s", (written, position, query) => {
  const found = findActiveSlashCommand(read(written));
  expect([found?.position, found?.query]).toEqual([position, query]);
});

test.each([
  ["mail foo@bar|", "bar"],
  ["see @docs/no|", "docs/no"],
  ['"@a|', "a"],
  ['@a"|', undefined],
  ["@a b|", undefined],
])("%j mentions %s", (written, query) => {
  expect(findActiveFileMention(read(written))?.query).toBe(query);
});

test("what is chosen takes the place of what was typed, and of nothing else", () => {
  const complete = (written: string) => {
    const typed = read(written);
    return applySlashCommandReplacement({
      text: typed.text,
      command: findActiveSlashCommand(typed)!,
      commandName: "review",
    });
  };
  // In "/re|v" only offsets 0 to 3 are replaced. The "v" stays and counts as following text, so no
  // blank is added.
  expect(["/re|", "/re|v", "now /re| it"].map(complete)).toEqual(["/review ", "/reviewv", "now /review it"]);
  const typed = read("see @docs/no| first");
  const mention = findActiveFileMention(typed)!;
  expect(applyFileMentionReplacement({ text: typed.text, mention, relativePath: 'docs/a "b".md' })).toBe(
    String.raw`see "docs/a \"b\".md" first`,
  );
});
