#!/usr/bin/env node
import { readFileSync } from "node:fs";
import { parseArgs } from "node:util";
import { formatAmount, parseAmount } from "./money.js";
import { parseReceipt, splitReceipt } from "./receipt.js";
import { settle } from "./settle.js";
import { splitEvenly } from "./split.js";
import { addTip } from "./tip.js";

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { tip: { type: "string", default: "0" }, paid: { type: "string" } },
});
const [first, ...people] = positionals;
if (!first) {
  console.error("Usage: supper AMOUNT NAME... [--tip PERCENT]  or  supper RECEIPT [--paid NAME]");
  process.exit(1);
}

const shares = people.length
  ? splitEvenly(addTip(parseAmount(first), Number(values.tip)), people)
  : splitReceipt(parseReceipt(readFileSync(first, "utf8")));

for (const [name, share] of shares) console.log(`${name}: ${formatAmount(share)}`);
if (values.paid) console.log(`\n${settle(shares, values.paid).join("\n")}`);
