import { formatAmount } from "./money.js";

/** Who pays whom, when one person has paid the whole bill. */
export function settle(shares, payer) {
  // TODO: Ben pays in two parts. Leave out what he has paid already.
  return [...shares]
    .filter(([name, share]) => name !== payer && share > 0)
    .map(([name, share]) => `${name} owes ${payer} ${formatAmount(share)}`);
}
