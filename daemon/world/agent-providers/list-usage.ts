/*
 * Gathers usage from two sources: Codex's own program, asked for its plan, and, in the demo
 * project, the costs noted on agents whose provider has no program here. Both end up as the same
 * kind of entry, with Codex first.
 */
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { ProviderUsage } from "../../../src/protocol/provider-usage.ts";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { AgentProgram } from "./agent-program.ts";
import { readCodexPlan } from "./codex-plan.ts";
import type { Providers } from "./providers.ts";

const monthlyAllowanceUsd = 20;
const warnFromPct = 80;

/** What is used up of the plans that people have with the makers of their agents, as far as those can be asked. */
export async function listUsage(
  providers: Providers,
  agents: readonly AgentSnapshotPayload[],
): Promise<ProviderUsage[]> {
  const real = providers.known.find(({ provider, enabled }) => provider === "codex" && enabled);
  const program = providers.findProgram("codex");
  // Without an enabled provider and a program, nothing is asked. The played usage leaves out
  // providers that have a program, so Codex does not come up twice.
  const codex = real && program && (await describeCodex(program, real.label));
  return [...(codex ? [codex] : []), ...listPlayedUsage(providers, agents)];
}

async function describeCodex(program: AgentProgram, label = "Codex"): Promise<ProviderUsage | null> {
  const facts = { providerId: "codex", displayName: label, fetchedAt: new Date().toISOString() };
  try {
    const plan = await readCodexPlan(program);
    // No plan gives null, and then Codex gets no entry at all.
    return plan && { ...facts, ...plan, status: "available" };
  } catch (error) {
    // A failure becomes an entry of its own, so that the other providers are still listed.
    return { ...facts, status: "error", planLabel: null, windows: [], error: toErrorMessage(error) };
  }
}

/** What the demonstration's agents have used up, by provider, measured against a made-up allowance. */
function listPlayedUsage(providers: Providers, agents: readonly AgentSnapshotPayload[]): ProviderUsage[] {
  if (!providers.isDemoProject) return [];
  const now = new Date();
  // The first of next month at local midnight, written in UTC. In December the month is 12, which
  // Date carries over into January.
  const resetsAt = new Date(now.getFullYear(), now.getMonth() + 1).toISOString();
  return (
    providers.known
      // What the programs of this machine cost is not known here.
      .filter(({ enabled, provider }) => enabled && !providers.findProgram(provider))
      .map(({ provider: providerId, label, status, error }) => {
        const own = agents.filter(({ provider }) => provider === providerId);
        // An agent without a known cost counts as 0.
        const used = own.reduce((sum, { lastUsage }) => sum + (lastUsage?.totalCostUsd ?? 0), 0);
        // 16 dollars of 20 make 80 percent, which is already a warning. 25 would make 125 and are
        // held at 100, so that the remaining share never falls below 0.
        const usedPct = Math.min(100, (used / monthlyAllowanceUsd) * 100);
        const tone = usedPct >= warnFromPct ? "warning" : "default";
        const month = {
          id: "month",
          label: "This month",
          usedPct,
          remainingPct: 100 - usedPct,
          resetsAt,
          tone,
        } as const;
        // Unlike the percentage, the amount used is not capped, and may exceed the limit.
        const credit = {
          id: "credit",
          label: "Credit",
          used,
          limit: monthlyAllowanceUsd,
          unit: "usd",
          resetsAt,
        } as const;
        // A provider that isn't ready is still listed, with its error but without figures.
        const isAvailable = status === "ready";
        return {
          providerId,
          displayName: label ?? providerId,
          status: isAvailable ? "available" : "unavailable",
          planLabel: isAvailable ? "Scripted" : null,
          fetchedAt: now.toISOString(),
          windows: isAvailable ? [month] : [],
          balances: isAvailable ? [credit] : [],
          error,
        };
      })
  );
}
