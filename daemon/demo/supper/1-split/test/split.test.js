import assert from "node:assert/strict";
import { test } from "node:test";
import { splitEvenly } from "../src/split.js";

test("everyone pays the same", () => {
  assert.deepEqual([...splitEvenly(6000, ["Ana", "Ben", "Cleo"]).values()], [2000, 2000, 2000]);
});
