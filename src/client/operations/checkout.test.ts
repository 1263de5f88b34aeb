import { expect, test } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import { normalizeCheckoutDiffCompare } from "./checkout.ts";

test("callers share the status of a directory while it is fetched, unless they name their request", async () => {
  const { client, line } = createConnectedClient();
  const shared = [client.getCheckoutStatus("/w"), client.getCheckoutStatus("/w")];
  const others = [client.getCheckoutStatus("/w/"), client.getCheckoutStatus("/w", { requestId: "r" })];
  const [request] = line.sent();
  expect(line.sent()).toMatchObject([{ cwd: "/w" }, { cwd: "/w/" }, { cwd: "/w", requestId: "r" }]);
  line.say({ type: "rpc_error", payload: { requestId: request!.requestId, error: "No" } });
  for (const status of shared) await expect(status).rejects.toThrow("No");

  const next = client.getCheckoutStatus("/w");
  expect(line.sent().length).toBe(4);
  line.drop("Bye");
  for (const status of [...others, next]) await expect(status).rejects.toThrow("Bye");
});

test.each([
  [
    { mode: "uncommitted", baseRef: "main", ignoreWhitespace: true },
    { mode: "uncommitted", ignoreWhitespace: true },
  ],
  [{ mode: "base", baseRef: "  " }, { mode: "base" }],
  [
    { mode: "base", baseRef: " main ", ignoreWhitespace: false },
    { mode: "base", baseRef: "main" },
  ],
] as const)("a comparison has one form: %o", (compare, normal) => {
  expect(normalizeCheckoutDiffCompare(compare)).toStrictEqual(normal);
});

test("commits that cannot be listed are an error", async () => {
  const { client, line } = createConnectedClient();
  const answer = { cwd: "/w", baseRef: "main", commits: [] };
  line.answer("checkout.commits.list.response", { ...answer, error: null });
  await expect(client.listCheckoutCommits("/w")).resolves.toEqual({ baseRef: "main", commits: [] });
  line.answer("checkout.commits.list.response", { ...answer, error: { code: "UNKNOWN", message: "No base" } });
  await expect(client.listCheckoutCommits("/w")).rejects.toThrow("No base");
});
