#!/usr/bin/env node
import { formatAmount, parseAmount } from "./money.js";
import { splitEvenly } from "./split.js";

const [total, ...people] = process.argv.slice(2);
if (!total || people.length === 0) {
  console.error("Usage: supper AMOUNT NAME...");
  process.exit(1);
}

for (const [name, share] of splitEvenly(parseAmount(total), people)) {
  console.log(`${name}: ${formatAmount(share)}`);
}
