import assert from "node:assert/strict";
import { test } from "node:test";
import { formatAmount, parseAmount } from "../src/money.js";

test("reads amounts as people write them", () => {
  assert.equal(parseAmount("12"), 1200);
  assert.equal(parseAmount("12.5"), 1250);
  assert.equal(parseAmount(" 12,50 "), 1250);
  assert.throws(() => parseAmount("twelve"), /not an amount/);
});

test("writes amounts with both decimals", () => {
  assert.equal(formatAmount(1205), "€12.05");
});
