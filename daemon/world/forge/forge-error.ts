/**
 * Why a forge could not be asked, or what it refused:
 *
 * - "missing": its program is not installed on this host; "tooOld": it lacks what is needed.
 * - "signedOut": the program knows nobody at this site, or the site no longer accepts the sign-in.
 * - "unreachable": no network, no answer in time, or a fault of the forge's own. A change may have happened all the same.
 * - "tooMany": the forge wants to be left in peace for a while.
 * - "notFound", "forbidden": there is no such thing, or the person may not see or do it.
 * - "moved": the branch has other commits than those that were to be merged.
 * - "refused": all else that the forge doesn't do, in its own words.
 */
export type ForgeErrorKind =
  | "missing"
  | "tooOld"
  | "signedOut"
  | "unreachable"
  | "tooMany"
  | "notFound"
  | "forbidden"
  | "moved"
  | "refused";

/** Its message is for people: what happened, and what helps where that is known. */
export class ForgeError extends Error {
  readonly kind: ForgeErrorKind;
  /** The answer's HTTP status, where there was an answer. */
  readonly status: number | undefined;

  constructor(kind: ForgeErrorKind, message: string, status?: number) {
    super(message);
    this.kind = kind;
    this.status = status;
  }
}

async function forgive<Result>(step: Promise<Result>, ...kinds: ForgeErrorKind[]): Promise<Result | undefined> {
  try {
    return await step;
  } catch (error) {
    if (error instanceof ForgeError && kinds.includes(error.kind)) return undefined;
    throw error;
  }
}

/** Nothing for what isn't there, or isn't for this person to see. */
export const findIfThere = <Result>(step: Promise<Result>) => forgive(step, "notFound", "forbidden");

/** Nothing where the forge's program isn't installed. */
export const findIfInstalled = <Result>(step: Promise<Result>) => forgive(step, "missing");
