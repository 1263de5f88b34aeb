import { expect, test } from "vitest";
import { z } from "zod";
import { toErrorMessage } from "./error-message.ts";

test("what a validator refuses is told in words", () => {
  const schema = z.object({ items: z.array(z.object({ title: z.string("Give it a title") })), size: z.number() });
  const { error } = schema.safeParse({ items: [{}] });
  expect(toErrorMessage(error)).toBe(
    "items.0.title: Give it a title\nsize: Invalid input: expected number, received undefined",
  );
  expect(toErrorMessage(z.string("Say something").safeParse(1).error)).toBe("Say something");
});

test.each([
  ["write", "disk is full"],
  ["watch", "fs.inotify.max_user_watches"],
])("a full disk and used up watches have one code, and are told apart: %s", (syscall, told) => {
  expect(toErrorMessage(Object.assign(new Error("ENOSPC"), { code: "ENOSPC", syscall }))).toContain(told);
});
