/*
 * Checks the way from a message's text to the place an image is read from: first which sources are
 * found in markdown, then what each resolves to. The last test sets the stricter rule for images
 * apart from the one for files that a person opens.
 */
import { expect, test } from "vitest";
import { resolveFilePreviewReadTarget } from "@/session/file-preview-target";
import { extractAssistantImageSources } from "./image-markdown";
import { resolveAssistantImageSource } from "./image-source";

test("images are found as markdown writes them", () => {
  // The link without "!" is passed over, `![d]` has no address, the address of `![e]` runs over a
  // line's end, and the last one is empty. In `![![f](t.png)` the first "]" closes the outer
  // label, so t.png is found once.
  const text = `![a](x.png) ![](<my shots/y.png>) [no](z.png) ![b](w.png "A title") ![c](<v w.png> 'T') ![d]
    ![e](u
    .png) ![![f](t.png) ![]()`;
  expect(extractAssistantImageSources(text)).toEqual(["x.png", "my shots/y.png", "w.png", "v w.png", "t.png"]);
});

const workspaceRoot = "/Users/me/app";

// A row holds the source, the workspace and the expected place: folder and path with a blank
// between them for a file, the address itself for a direct image, undefined for none. The folder
// app2 begins like the workspace but lies outside it, so it is read from "/".
test.each([
  ["shots/a.png", workspaceRoot, "/Users/me/app shots/a.png"],
  ["/Users/me/app/a.png", workspaceRoot, "/Users/me/app /Users/me/app/a.png"],
  ["/Users/me/app2/a.png", workspaceRoot, "/ /Users/me/app2/a.png"],
  ["file:///tmp/a%20b.png", workspaceRoot, "/ /tmp/a b.png"],
  ["my%20shots/100%25.png", workspaceRoot, "/Users/me/app my shots/100%.png"],
  ["~/a.png", workspaceRoot, "~ ~/a.png"],
  ["C:\\img\\a.png", workspaceRoot, "C:/ C:\\img\\a.png"],
  ["c:\\img\\a.png", "C:/img", "C:/img c:\\img\\a.png"],
  ["\\\\box\\share\\a.png", "\\\\box\\share", "\\\\box\\share \\\\box\\share\\a.png"],
  ["\\\\box\\share\\a.png", workspaceRoot, undefined],
  ["//box/share/a.png", workspaceRoot, undefined],
  ["a.png", "app", undefined],
  ["", workspaceRoot, undefined],
  ["HTTPS://a.test/b.png", workspaceRoot, "HTTPS://a.test/b.png"],
])("%s in %j is read from %s", (source, root, place) => {
  const found = resolveAssistantImageSource({ source, workspaceRoot: root });
  expect(found?.kind === "file_rpc" ? `${found.cwd} ${found.path}` : found?.uri).toBe(place);
});

test("a file that the person opens may lie on any share", () => {
  const path = "\\\\box\\share\\a.png";
  // The table above refuses this same path for an image, so the refusal lies in the image resolver
  // and not in the read target.
  expect(resolveFilePreviewReadTarget({ path, workspaceRoot })).toEqual({ cwd: "\\\\box\\share", path });
});
