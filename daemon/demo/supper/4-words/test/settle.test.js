import assert from "node:assert/strict";
import { test } from "node:test";
import { settle } from "../src/settle.js";

test("nobody owes themselves", () => {
  const shares = new Map([
    ["Ana", 950],
    ["Ben", 1100],
  ]);
  assert.deepEqual(settle(shares, "Ana"), ["Ben owes Ana €11.00"]);
});
