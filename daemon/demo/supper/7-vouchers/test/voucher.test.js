import assert from "node:assert/strict";
import { test } from "node:test";
import { redeem } from "../src/voucher.js";

test("a voucher is taken off the bill", () => {
  assert.equal(redeem(4200, 1000), 3200);
});

test("a voucher never pays more than the bill", () => {
  assert.equal(redeem(1200, 1500), 0);
});
