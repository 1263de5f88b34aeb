import { parseAmount } from "./money.js";
import { splitEvenly } from "./split.js";

/**
 * Reads a receipt, a dish a line: what it was, what it cost, who had it.
 *
 *   Margherita   9.50  Ana
 *   Tiramisu    12.00  Ben, Cleo
 */
export function parseReceipt(text) {
  const lines = text.split("\n").filter((line) => line.trim() && !line.startsWith("#"));
  return lines.map((line) => {
    const match = /^(.+?)\s+(\d+[.,]?\d*)\s+(.+)$/.exec(line);
    if (!match) throw new Error(`Can't read this line: ${line}`);
    const [, dish, price, people] = match;
    return { dish, price: parseAmount(price), people: people.split(",").map((name) => name.trim()) };
  });
}

/** Everyone pays for what they had; those who shared a dish share its price. */
export function splitReceipt(dishes) {
  // TODO: A bottle for the whole table should not need everybody's name.
  const owed = new Map();
  for (const { price, people } of dishes) {
    for (const [name, share] of splitEvenly(price, people)) owed.set(name, (owed.get(name) ?? 0) + share);
  }
  return owed;
}
