import type { CheckoutPrStatus } from "@/protocol/checkout-records";

/** Names a pull request; null where there is none. Some forges tell its address only, others its number. */
export function getPullRequestIdentity(status: CheckoutPrStatus | null): string | null {
  if (!status) return null;
  const { url, number, forge, repoOwner = "", repoName = "" } = status;
  if (url.trim()) return `url:${url.trim()}`;
  return number === undefined ? null : `repo:${forge}:${repoOwner}/${repoName}#${number}`;
}
