// Amounts are whole cents everywhere: fractions of a euro don't add up in floating point.

/** Reads "12", "12.5" and "12,50". */
export function parseAmount(text) {
  const match = /^(\d+)(?:[.,](\d{1,2}))?$/.exec(text.trim());
  if (!match) throw new Error(`"${text}" is not an amount.`);
  const [, euros, cents = ""] = match;
  return Number(euros) * 100 + Number(cents.padEnd(2, "0"));
}

export function formatAmount(cents) {
  return `€${Math.floor(cents / 100)}.${String(cents % 100).padStart(2, "0")}`;
}
