import { z } from "zod";
import { CheckoutPrStatusSchema } from "../../../src/protocol/checkout-records.ts";
import {
  CheckoutCheckDetailsSchema,
  ForgeSearchItemSchema,
  PullRequestTimelineErrorSchema,
  PullRequestTimelineItemSchema,
} from "../../../src/protocol/pull-request-messages.ts";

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

/** What was said of a change request, or why the forge keeps it to itself. */
const TimelineSchema = z.object({
  items: z.array(PullRequestTimelineItemSchema).default([]),
  error: PullRequestTimelineErrorSchema.nullable().default(null),
});
export type ForgeTimeline = z.infer<typeof TimelineSchema>;

/** What stands in for a forge: a file with everything that can be found there. Edit it to see how the app copes. */
export const ForgeFileSchema = z.object({
  authState: z.enum(["authenticated", "unauthenticated", "cli_missing", "no_remote", "error"]),
  items: z.array(ForgeSearchItemSchema),
  /** By number. A change request that is missing here is judged by its branches. */
  states: z.record(z.string(), ChangeRequestStateSchema).default({}),
  /** By the number of the change request. Nothing was said of those that are missing here. */
  timelines: z.record(z.string(), TimelineSchema).default({}),
  /** By the number of the check's run, or of the pipeline. */
  checkDetails: z.record(z.string(), CheckoutCheckDetailsSchema).default({}),
});
export type ForgeFile = z.infer<typeof ForgeFileSchema>;
