/** A conversation that somebody had with a provider's own tool, outside of this host. */
export interface RecentSession {
  providerId: string;
  handle: string;
  title: string;
  minutesAgo: number;
  /** What the person said, and what came back. */
  exchanges: readonly (readonly [string, string])[];
}

export const recentSessions: readonly RecentSession[] = [
  {
    providerId: "claude",
    handle: "2f6c1d5e",
    title: "Why amounts are cents",
    minutesAgo: 95,
    exchanges: [
      [
        "Why does everything here count in cents? Euros would be easier to read.",
        "Because `0.1 + 0.2` comes to `0.30000000000000004`. Whole cents add up exactly, and `formatAmount` makes them readable at the very end.",
      ],
      [
        "And the tip? Ten percent of 60.05 isn't whole.",
        "`addTip` rounds it once, before the bill is split. After that there are only whole cents again.",
      ],
    ],
  },
  {
    providerId: "codex",
    handle: "a81b07c4",
    title: "Names for receipts",
    minutesAgo: 60 * 28,
    exchanges: [
      [
        "Should receipts be named after the restaurant or the evening?",
        "After the evening. You go back to restaurants, and then two receipts want the same name.",
      ],
    ],
  },
];
