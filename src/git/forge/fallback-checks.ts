import type { CheckoutPrCheck, CheckoutPrStatus } from "@/protocol/checkout-records";
import { readGiteaState } from "@/protocol/forge-statuses";
import { parseClientForgeFacts } from "./forge-facts";

/** For a change request without checks of its own: Gitea only tells how all of them went together. */
export function listFallbackChecks({ forgeSpecific, url }: CheckoutPrStatus): CheckoutPrCheck[] {
  const facts = parseClientForgeFacts(forgeSpecific);
  if (facts?.forge !== "gitea" || !facts.ciStatus) return [];
  const status = readGiteaState(facts.ciStatus.toLowerCase());
  return [{ name: "CI", status, url, ...(facts.ciStatus === "warning" && { traits: ["warning"] }) }];
}
