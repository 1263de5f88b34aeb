import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { CheckoutError } from "../../../src/protocol/checkout-records.ts";
import { findRefusal, findRoots } from "./read-checkout.ts";

/** Something that a checkout doesn't allow at the moment. Clients can tell the kinds apart. */
export class CheckoutActionError extends Error {
  readonly code: CheckoutError["code"];

  constructor(code: CheckoutError["code"], message: string) {
    super(message);
    this.code = code;
  }
}

export async function describeCheckoutError(cwd: string, error: unknown): Promise<CheckoutError> {
  const message = toErrorMessage(error);
  if (error instanceof CheckoutActionError) return { code: error.code, message };
  if (await findRoots(cwd)) return { code: "UNKNOWN", message };
  const refusal = await findRefusal(cwd);
  if (refusal !== undefined) return { code: "NOT_ALLOWED", message: refusal };
  return { code: "NOT_GIT_REPO", message: `${cwd} is not in a git repository.` };
}
