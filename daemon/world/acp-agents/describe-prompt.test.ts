import { expect, test } from "vitest";
import { describePrompt } from "./describe-prompt.ts";

const line = (number: number, type: "add" | "remove" | "context", content: string) => ({
  oldLineNumber: type === "add" ? null : number,
  newLineNumber: type === "remove" ? null : number,
  type,
  content,
});

test("an agent reads a comment with the lines around it", () => {
  const lines = [line(3, "context", "function a() {"), line(4, "remove", "  return 1;"), line(4, "add", "  return 2;")];
  const comment = { filePath: "a.ts", side: "new" as const, lineNumber: 4, body: "Why 2?" };
  const context = { hunkHeader: "@@ -3,2 +3,2 @@", targetLine: lines[2]!, lines };
  const review = { cwd: "/w", mode: "uncommitted" as const, comments: [{ ...comment, context }] };
  const attachments = [{ type: "review" as const, mimeType: "application/ruvak-review" as const, ...review }];
  const text = [
    "Comments on the changes:",
    "",
    "a.ts:4",
    "   function a() {",
    "  -  return 1;",
    "> +  return 2;",
    "Why 2?",
  ].join("\n");
  expect(describePrompt({ text: "", attachments, messageId: "1" })).toEqual([{ type: "text", text }]);
});

test("a file is found by its address, also by an agent that does not decode it, and is of no type that a model could refuse", () => {
  const file = { type: "uploaded_file" as const, id: "1", fileName: "a b.zip", mimeType: "application/zip", size: 1 };
  const prompt = { text: "", attachments: [{ ...file, path: "/up/ä b.zip" }] };
  const read = (readsPlainAddresses: boolean) => describePrompt(prompt, { readsPlainAddresses });
  const link = { type: "resource_link", name: "a b.zip", size: 1 };
  expect([read(false), read(true)]).toEqual([
    [{ ...link, uri: "file:///up/%C3%A4%20b.zip" }],
    [{ ...link, uri: "file:///up/ä b.zip" }],
  ]);
});
