/*
 * Pins down which texts count as file links, which as outside addresses and which as nothing, and
 * what path and lines a link names. Most cases run through `show`, which packs a result into one
 * short string so that the tables stay readable. The last two tests cover the guess made without a
 * workspace and the split of a path into directory and file.
 */
import { expect, test } from "vitest";
import { classifyAssistantFileLink, isFileLookingAssistantToken, normalizeInlinePathTarget } from "./file-link-grammar";

const workspaceRoot = "/Users/me/app";

function show(text: string, root: string): string | null {
  const found = classifyAssistantFileLink(text, { workspaceRoot: root });
  // Null stays null here, and an outside address becomes the word "external".
  if (!found || found.kind === "external") return found && "external";
  const { path, lineStart, lineEnd } = found.target;
  const lines = lineStart ? ` ${lineStart}${lineEnd ? `-${lineEnd}` : ""}` : "";
  return `${found.kind === "directFile" ? "" : "perhaps "}${path}${lines}`;
}

// Columns are dropped, so ":12:5-40:1" leaves 12-40, and an anchor such as "#usage" names no line.
// Escapes are decoded, but a lone "%" stays. Backslashes become slashes. A bare name such as
// main.py is only a perhaps, while "./main.py" is certain.
test.each([
  ["file:///Users/me/app/src/main.py#L12-L20", "/Users/me/app/src/main.py 12-20"],
  ["file:///Users/me/app/src/main.py#L12C3-L20C5", "/Users/me/app/src/main.py 12-20"],
  ["file:///C:/work/app/main.py#L3", "C:/work/app/main.py 3"],
  ["file:///tmp/a%20b.md", "/tmp/a b.md"],
  ["/Users/me/app/src/main.py:12:5", "/Users/me/app/src/main.py 12"],
  ["/Users/me/app/src/main.py(12,5)", "/Users/me/app/src/main.py 12"],
  ["/Users/me/app/src/main.py#L7", "/Users/me/app/src/main.py 7"],
  ["C:\\work\\app\\main.py#L3", "C:/work/app/main.py 3"],
  ["C:/work/app.py:9", "C:/work/app.py 9"],
  ["src/main.py", "/Users/me/app/src/main.py"],
  ["./main.py", "/Users/me/app/main.py"],
  ["./src/", "/Users/me/app/src/"],
  ["'src/main.py'", "/Users/me/app/src/main.py"],
  ["src/main.py:12:5-40:1", "/Users/me/app/src/main.py 12-40"],
  ["docs/guide.md#usage", "/Users/me/app/docs/guide.md"],
  ["docs/my%20gr%C3%B6%C3%9Fe.md#L3", "/Users/me/app/docs/my größe.md 3"],
  ["docs/100%.md", "/Users/me/app/docs/100%.md"],
  ["/tmp/a%20b.py:3", "/tmp/a b.py 3"],
  ["C:%5Cwork%5Cmain.py", "C:/work/main.py"],
  ["~/notes/plan.md", "~/notes/plan.md"],
  ["/abs/x.py?raw#L2", "/abs/x.py 2"],
  ["C:/work/x.py?raw", "C:/work/x.py"],
  ["\\\\box\\share\\x.py", "//box/share/x.py"],
  ["file:///tmp/x.py:3", "/tmp/x.py 3"],
  ["main.py", "perhaps /Users/me/app/main.py"],
  ["main.py:42", "perhaps /Users/me/app/main.py 42"],
  ["main.py#l5", "perhaps /Users/me/app/main.py 5"],
  [".env", "perhaps /Users/me/app/.env"],
])("%s names %s", (text, named) => {
  expect(show(text, workspaceRoot)).toBe(named);
});

const nothing = `../x.py src/../../x.py Makefile image.png src/lib ~ localhost:3000 src/main.py?raw assets.cdn/org/x.py
  build-1.2/x.py main.py#L0 main.py#L20-L10 ... .ts .map() //`;
/**
 * "C:foo" has no slash after the colon, so it is read as an address and not as a path on a drive.
 */
const addresses = "mailto:x vscode://file/x C:foo https://a.test/main.py";

// The last two texts hold blanks, so they cannot stand in the list that is split at blanks.
test.each([...nothing.split(/\s+/), "my file.py", "foo.py line 12"])("%s names nothing", (text) => {
  expect(show(text, workspaceRoot)).toBeNull();
});

test.each(addresses.split(" "))("%s is an address", (text) => {
  expect(show(text, workspaceRoot)).toBe("external");
});

test("without a workspace only whole paths name files", () => {
  // The first two are relative and have no folder to start from; the other two say by themselves
  // where they begin.
  const texts = ["main.py", "src/main.py", "/Users/me/app/x.py", "~/a.md"];
  expect(texts.map((text) => show(text, ""))).toEqual([null, null, "/Users/me/app/x.py", "~/a.md"]);
});

test("some texts look like files by themselves", () => {
  const files = ["README.md", "src/a.py:3", "src/a.py#L3", ".gitignore", "C:/x/y.py:3"];
  const others = ["foo", "foo.bar", "a.py?x", "C:/x/y.py", "a b.py", "https://a.test/b.py"];
  // The filter keeps the order, so this one comparison shows that each of the files passes and
  // none of the others does. "C:/x/y.py" passes only with a line number.
  expect([...files, ...others].filter(isFileLookingAssistantToken)).toEqual(files);
});

// The workspace itself is "." and has no file, and a slash at the end means a directory. Paths
// outside stay absolute. For a drive, neither case nor the kind of slash matters when the path is
// compared with the workspace.
test.each([
  ["/Users/me/app/src/a.py", workspaceRoot, { directory: "src", file: "src/a.py" }],
  ["./src/a.py", workspaceRoot, { directory: "src", file: "src/a.py" }],
  ["/Users/me/app", "/Users/me/app/", { directory: "." }],
  ["/Users/me/app/src/", workspaceRoot, { directory: "src" }],
  ["/etc/hosts", workspaceRoot, { directory: "/etc", file: "/etc/hosts" }],
  ["C:/Work/App/a.py", "c:\\work\\app", { directory: ".", file: "a.py" }],
  ["", workspaceRoot, null],
])("%s seen from %s", (path, cwd, target) => {
  // `toEqual` takes an undefined property as a missing one, so a directory may come with or
  // without the `file` key.
  expect(normalizeInlinePathTarget(path, cwd)).toEqual(target);
});
