import { expect, test } from "vitest";
import { revealAllHidden, revealHidden } from "./reveal-hidden";

test.each([
  ["a command behind a screen of blanks", `echo ok${" ".repeat(400)}; rm -rf ~`, "echo ok⟨␣×400⟩; rm -rf ~"],
  ["one behind other blanks", `echo ok${"\u00a0\t\u3000".repeat(20)}; rm`, "echo ok⟨␣×60⟩; rm"],
  ["one below many empty lines", `echo ok\n${" \n".repeat(99)}rm`, "echo ok\n⟨↵×100⟩\nrm"],
  ["what reads backwards", "a\u202etxt.exe\u2066\u2066", "a⟨U+202E⟩txt.exe⟨U+2066×2⟩"],
  ["what shows nothing", "\ufeffr\u200bm\u00ad \u{e0041}\u3164", "⟨U+FEFF⟩r⟨U+200B⟩m⟨U+00AD⟩ ⟨U+E0041⟩⟨U+3164⟩"],
  ["what a terminal would obey", "ls\r\u001b[8mrm", "ls⟨U+000D⟩⟨U+001B⟩[8mrm"],
  ["a joiner in a name that needs none", "pass\u200dwd", "pass⟨U+200D⟩wd"],
])("%s is seen", (_what, text, shown) => expect(revealHidden(text)).toBe(shown));

test.each(["if x:\r\n\tgo\n\n    on", "👩‍💻 ❤️ می‌خواهم", `${" ".repeat(40)}deep`])("%j stays as it is", (text) => {
  expect(revealHidden(text)).toBe(text.replace("\r", ""));
});

test("a record's names are seen like its texts", () => {
  const asked = { path: "a", more: [{ "r\u200bm": "\u202e" }], count: 1, none: null };
  expect(revealAllHidden(asked)).toEqual({ ...asked, more: [{ "r⟨U+200B⟩m": "⟨U+202E⟩" }] });
});
