import type { ForgeSearchItem } from "../../src/protocol/pull-request-messages.ts";
import { listPlayedRequests } from "./change-requests.ts";

/** Where the demo project would be at home. That site is never asked for anything. */
export const demoSite = "https://github.example.org";
const repository = "mara/supper";
export const demoRemote = `${demoSite}/${repository}.git`;

type Entry = Pick<ForgeSearchItem, "kind" | "number" | "title" | "state"> & { body?: string; branch?: string };

const entries: readonly Entry[] = [
  {
    kind: "issue",
    number: 12,
    title: "A cent goes missing when three people split 10 euros",
    state: "open",
    body: "Soup for three comes to 999 cents. Priya has a test for it.",
  },
  { kind: "issue", number: 9, title: "Vouchers", state: "open", body: "A dish with a negative price would do." },
  { kind: "issue", number: 4, title: "Say who owes whom", state: "closed" },
  {
    kind: "change_request",
    number: 14,
    title: "Round tips up to whole euros",
    state: "open",
    body: "Nobody has fifty cents on them.",
    branch: "round-up-tips",
  },
  { kind: "change_request", number: 7, title: "Read receipts", state: "merged", branch: "receipts" },
  { kind: "change_request", number: 3, title: "Add a tip, up to the next half euro", state: "merged", branch: "tip" },
];

const ownItems: ForgeSearchItem[] = entries.map(({ body = null, branch, ...entry }) => ({
  ...entry,
  forge: "github",
  url: `${demoSite}/${repository}/${entry.kind === "issue" ? "issues" : "pull"}/${entry.number}`,
  body,
  labels: [],
  projectPath: repository,
  ...(branch && { baseRefName: "main", headRefName: branch }),
}));

export const forgeItems = [...ownItems, ...listPlayedRequests(demoSite, repository)];
