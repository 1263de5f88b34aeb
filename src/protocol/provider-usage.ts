import { z } from "zod";

/** How a figure is coloured. */
export const ProviderUsageToneSchema = z.enum(["default", "ok", "warning", "danger"]);
export type ProviderUsageTone = z.infer<typeof ProviderUsageToneSchema>;

export const ProviderUsageStatusSchema = z.enum(["available", "unavailable", "error"]);

const amount = z.number().nullish();
const time = z.string().nullish();
const tone = ProviderUsageToneSchema.optional();

/** A span of time with an allowance of its own. */
export const ProviderUsageWindowSchema = z.object({
  id: z.string(),
  label: z.string(),
  usedPct: amount,
  remainingPct: amount,
  resetsAt: time,
  /** Set, with `shortfallPct`, when the allowance is bound to run out before it resets. */
  runsOutAt: time,
  shortfallPct: amount,
  tone,
});
export type ProviderUsageWindow = z.infer<typeof ProviderUsageWindowSchema>;

export const ProviderUsageBalanceSchema = z.object({
  id: z.string(),
  label: z.string(),
  used: amount,
  remaining: amount,
  limit: amount,
  unit: z.enum(["usd", "credits", "requests", "tokens"]),
  resetsAt: time,
  tone,
});
export type ProviderUsageBalance = z.infer<typeof ProviderUsageBalanceSchema>;

export const ProviderUsageDetailSchema = z.object({ id: z.string(), label: z.string(), value: z.string(), tone });

/** The user's plan with one provider, and what is left of it. */
export const ProviderUsageSchema = z.object({
  providerId: z.string(),
  displayName: z.string(),
  status: ProviderUsageStatusSchema,
  planLabel: z.string().nullable(),
  /** Where the figures come from. */
  sourceLabel: z.string().nullish(),
  fetchedAt: time,
  nextRefreshAt: time,
  windows: z.array(ProviderUsageWindowSchema),
  balances: z.array(ProviderUsageBalanceSchema).optional(),
  details: z.array(ProviderUsageDetailSchema).optional(),
  error: z.string().nullish(),
});
export type ProviderUsage = z.infer<typeof ProviderUsageSchema>;
