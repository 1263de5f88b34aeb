/*
 * Checks that toErrorMessage turns validator issues and Node's system errors into words for
 * people.
 */
import { expect, test } from "vitest";
import { z } from "zod";
import { toErrorMessage } from "./error-message.ts";

test("what a validator refuses is told in words", () => {
  const schema = z.object({ items: z.array(z.object({ title: z.string("Give it a title") })), size: z.number() });
  const { error } = schema.safeParse({ items: [{}] });
  expect(toErrorMessage(error)).toBe(
    "items.0.title: Give it a title\nsize: Invalid input: expected number, received undefined",
  );
  // The issue lies at the root: its empty path is filtered out, and the colon with it.
  expect(toErrorMessage(z.string("Say something").safeParse(1).error)).toBe("Say something");
});

// The last row has neither a special case nor a table entry, so the error's own message comes
// through.
test.each([
  ["ENOSPC", "write", "disk is full"],
  ["ENOSPC", "watch", "fs.inotify.max_user_watches"],
  ["ENOENT", "mkdir", "can it be written to"],
  ["ENOENT", "open", "as it came"],
])("one code of the system can mean two things: %s from %s", (code, syscall, told) => {
  expect(toErrorMessage(Object.assign(new Error("as it came"), { code, syscall }))).toContain(told);
});
