import { expect, test } from "vitest";
import { describeWatchFailure } from "./watch-failure.ts";

test.each([
  ["ENOSPC", true, "fs.inotify.max_user_watches"],
  ["EMFILE", true, "fs.inotify.max_user_instances"],
  ["ENOENT", false, "gone"],
])("%s names the limit that was reached", (code, isFull, told) => {
  const error = Object.assign(new Error("It is gone"), { code, syscall: "watch" });
  expect(describeWatchFailure(error)).toEqual({ isFull, message: expect.stringContaining(told) });
});
