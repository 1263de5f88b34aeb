import { z } from "zod";
import { CheckoutPrStatusSchema } from "../../../src/protocol/checkout-records.ts";
import { ForgeSearchItemSchema } from "../../../src/protocol/pull-request-messages.ts";

/** What a forge says of a change request besides what a search tells. */
const ChangeRequestStateSchema = CheckoutPrStatusSchema.pick({
  isDraft: true,
  mergeable: true,
  checks: true,
  checksStatus: true,
  reviewDecision: true,
  github: true,
  forgeSpecific: true,
});
export type ChangeRequestState = z.infer<typeof ChangeRequestStateSchema>;

/** What stands in for a forge: a file with everything that can be found there. Edit it to see how the app copes. */
export const ForgeFileSchema = z.object({
  authState: z.enum(["authenticated", "unauthenticated", "cli_missing", "no_remote", "error"]),
  items: z.array(ForgeSearchItemSchema),
  /** By number. A change request that is missing here is judged by its branches. */
  states: z.record(z.string(), ChangeRequestStateSchema).default({}),
});
export type ForgeFile = z.infer<typeof ForgeFileSchema>;
