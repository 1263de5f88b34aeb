/*
 * Answers clients' questions about a checkout's status, diffs and commits, and pushes news of
 * them. Diff and commit reads go through `orError`, so a failed read still yields an answer of the
 * usual shape, with `error` filled in. A diff subscription answers from the same `LiveValue` that
 * feeds its later updates, while status updates come from changes in both the checkouts and the
 * forge.
 */
import type { CheckoutDiffCompare, CheckoutError } from "../../src/protocol/checkout-records.ts";
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import { describeCheckoutError } from "../world/checkouts/checkout-error.ts";
import { describeCheckout } from "../world/checkouts/describe-checkout.ts";
import { listCommits } from "../world/checkouts/list-commits.ts";
import type { CheckoutDiff } from "../world/checkouts/parse-diff.ts";
import { readCommitDiff, readDiff } from "../world/checkouts/read-diff.ts";
import { LiveValue } from "../world/live-value.ts";
import type { World } from "../world/world.ts";

/** Carries a failure in the answer, where clients look for it. */
async function orError<Result extends object, Nothing extends object>(
  cwd: string,
  nothing: Nothing,
  read: () => Promise<Result>,
): Promise<(Result | Nothing) & { error: CheckoutError | null }> {
  try {
    // `read` is called and awaited inside the `try`, so a synchronous throw and a rejected promise
    // both end up in `error`.
    return { ...(await read()), error: null };
  } catch (error) {
    return { ...nothing, error: await describeCheckoutError(cwd, error) };
  }
}

const readDiffOrError = (cwd: string, compare: CheckoutDiffCompare) =>
  orError<CheckoutDiff, CheckoutDiff>(cwd, { files: [] }, () => readDiff(cwd, compare));

/**
 * Each update carries the whole diff: an agent that writes without pause would keep its clients busy with nothing else.
 */
const pauseAfterDiff = ({ files }: CheckoutDiff) =>
  Math.min(3000, files.reduce((sum, { additions, deletions }) => sum + additions + deletions, 0) / 20);

function followStatuses(world: World, client: object): Follow {
  const { checkouts, checkoutWatch, forge, forgeWatch } = world;
  return (push) => {
    const stops = [
      checkoutWatch.follow(),
      forgeWatch.follow(client),
      checkouts.changes.add((cwd) => push({ type: "checkout_status_update", payload: describeCheckout(world, cwd) })),
      forge.changes.add((cwd) => {
        // `cwd` and `requestId` come after the spread, so they win over fields of the same name in
        // the forge's record.
        const prStatus = { ...forge.get(cwd)!, cwd, requestId: "" };
        push({ type: "checkout_status_update", payload: { ...describeCheckout(world, cwd), prStatus } });
      }),
    ];
    return () => stops.forEach((stop) => stop());
  };
}

export const checkouts: MessageFamily = {
  features: ["commitsList", "commitBaseClassification"],
  handlers: {
    async checkout_status_request({ cwd, requestId }, { world }) {
      await world.checkouts.visit(cwd);
      return describeCheckout(world, cwd, requestId);
    },

    async subscribe_checkout_diff_request({ cwd, compare, subscriptionId: olderId = "diff" }, { world, subscribe }) {
      // 2,000 changed lines give a pause of 2000 / 20 = 100, and 60,000 or more give the cap of
      // 3000. A failed read has no files, so it gives 0.
      const diff = new LiveValue(() => readDiffOrError(cwd, compare), pauseAfterDiff);
      // The inner callback uses `subscriptionId`, which is set only once `subscribe` returns. News
      // pushed before then would throw a ReferenceError.
      const subscriptionId: string = subscribe(
        (push) =>
          diff.follow(
            (onChange) => world.checkouts.watch(cwd, onChange),
            (news) => push({ type: "checkout_diff_update", payload: { subscriptionId, cwd, ...news } }),
          ),
        olderId,
      );
      return { subscriptionId, cwd, ...(await diff.read()) };
    },
    unsubscribe_checkout_diff_request({ subscriptionId }, { release }) {
      release(subscriptionId);
    },
    "checkout.diff.get.request": async ({ cwd, compare }) => ({ cwd, ...(await readDiffOrError(cwd, compare)) }),

    "checkout.commits.list.request": async ({ cwd }) => ({
      cwd,
      ...(await orError(cwd, { baseRef: null, commits: [] }, () => listCommits(cwd))),
    }),
    "checkout.commits.file_diff.request": async ({ cwd, sha, path }) => ({
      cwd,
      sha,
      path,
      ...(await orError(cwd, { file: null }, async () => ({ file: await readCommitDiff(cwd, sha, path) }))),
    }),
  },
  events: { checkout_status_update: followStatuses },
};
