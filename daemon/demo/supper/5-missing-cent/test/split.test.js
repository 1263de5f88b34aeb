import assert from "node:assert/strict";
import { test } from "node:test";
import { splitEvenly } from "../src/split.js";

test("everyone pays the same", () => {
  assert.deepEqual([...splitEvenly(6000, ["Ana", "Ben", "Cleo"]).values()], [2000, 2000, 2000]);
});

test("the shares add up to the bill", () => {
  const shares = [...splitEvenly(1000, ["Ana", "Ben", "Cleo"]).values()];
  assert.equal(
    shares.reduce((sum, share) => sum + share, 0),
    1000,
  );
});
