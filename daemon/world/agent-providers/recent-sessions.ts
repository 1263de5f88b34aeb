import type { Providers } from "./providers.ts";

/** A conversation that was held in a provider's own tool, outside of this host. */
export interface RecentSession {
  providerId: string;
  handle: string;
  title: string | null;
  /** From the root of the demo's project. */
  folder: string;
  minutesAgo: number;
  /** What the person said, and what came back. */
  exchanges: readonly (readonly [string, string])[];
}

type Told = Pick<RecentSession, "title" | "exchanges">;

const told: readonly Told[] = [
  {
    title: "Why amounts are cents",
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
    title: "Names for receipts",
    exchanges: [
      [
        "Should receipts be named after the restaurant or the evening?",
        "After the evening. You go back to restaurants, and then two receipts want the same name.",
      ],
    ],
  },
  {
    title: null,
    exchanges: [["What is the smallest tip that still rounds to a whole euro?", "Half a euro, as the code stands."]],
  },
];

/** The newest are conversations; older ones are there to make the list long. The last folder does not exist any more. */
function tellSessions(providerId: string, count: number, minutesApart: number): RecentSession[] {
  const folders = [".", ".", "src", "moved-away"];
  return Array.from({ length: count }, (_, index) => ({
    ...(told[index] ?? {
      title: `Receipt ${count - index}`,
      exchanges: [[`Who paid for receipt ${count - index}?`, "Whoever is named first on it."]],
    }),
    providerId,
    handle: `${providerId}-${index}`,
    folder: folders[index % folders.length]!,
    minutesAgo: 5 + index * minutesApart,
  }));
}

const sessions = [...tellSessions("scripted", 40, 95), ...tellSessions("claude", 20, 60 * 7)];

/** The earlier sessions that scripted agents pretend to have had. Fails for a provider that cannot be reached. */
export function listRecentSessions(providers: Providers, providerId: string): RecentSession[] {
  const { status, error } = providers.get(providerId);
  if (status === "error") throw new Error(error);
  return sessions.filter((session) => session.providerId === providerId);
}
