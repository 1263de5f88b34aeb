import assert from "node:assert/strict";
import { test } from "node:test";
import { parseReceipt, splitReceipt } from "../src/receipt.js";

const receipt = `
# Lunch
Soup     6.00  Ana
Noodles 14,00  Ben, Cleo
`;

test("reads who had what", () => {
  assert.deepEqual(parseReceipt(receipt), [
    { dish: "Soup", price: 600, people: ["Ana"] },
    { dish: "Noodles", price: 1400, people: ["Ben", "Cleo"] },
  ]);
});

test("everyone pays for their own dishes", () => {
  assert.deepEqual(
    [...splitReceipt(parseReceipt(receipt))],
    [
      ["Ana", 600],
      ["Ben", 700],
      ["Cleo", 700],
    ],
  );
});
