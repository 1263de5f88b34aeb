#!/usr/bin/env node
import { readFileSync } from "node:fs";
import { formatAmount, parseAmount } from "./money.js";
import { parseReceipt, splitReceipt } from "./receipt.js";
import { splitEvenly } from "./split.js";

const [first, ...people] = process.argv.slice(2);
if (!first) {
  console.error("Usage: supper AMOUNT NAME...  or  supper RECEIPT");
  process.exit(1);
}

const shares = people.length
  ? splitEvenly(parseAmount(first), people)
  : splitReceipt(parseReceipt(readFileSync(first, "utf8")));

for (const [name, share] of shares) console.log(`${name}: ${formatAmount(share)}`);
