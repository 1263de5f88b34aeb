import type { CheckoutPrCheck, CheckoutPrStatus } from "@/protocol/checkout-records";
import { parseClientForgeFacts } from "./forge-facts";

const giteaStates = new Map([
  ["success", "success"],
  ["failure", "failure"],
  ["error", "failure"],
  ["warning", "failure"],
  ["skipped", "skipped"],
]);

/** For a change request without checks of its own: Gitea only tells how all of them went together. */
export function listFallbackChecks({ forgeSpecific, url }: CheckoutPrStatus): CheckoutPrCheck[] {
  const facts = parseClientForgeFacts(forgeSpecific);
  if (facts?.forge !== "gitea" || !facts.ciStatus) return [];
  const status = giteaStates.get(facts.ciStatus.toLowerCase()) ?? "pending";
  return [{ name: "CI", status, url, ...(facts.ciStatus === "warning" && { traits: ["warning"] }) }];
}
