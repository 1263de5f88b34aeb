import assert from "node:assert/strict";
import { test } from "node:test";
import { addTip } from "../src/tip.js";

test("a tip lands on the next half euro", () => {
  assert.equal(addTip(6000, 10), 6600);
  assert.equal(addTip(6010, 10), 6650);
});
