import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
const page = { limit: 200 };

test("past sessions are found by words, with typing errors, the newest first, and no more than can be looked through", async () => {
  const client = await local.connect();
  const { agents } = local.daemon.host.world;
  const cwd = local.home;
  const make = (title: string) =>
    agents.create({ id: randomUUID(), config: { provider: "codex", cwd, title }, workspaceId: undefined });
  const parser = await make("Fix the parser");
  for (const title of ["Fewer pixels", "A parser, to fix later", "Partner fixtures"]) await make(title);
  await client.archiveAgent(parser.id);

  const search = async (text: string) => {
    const { entries } = await client.fetchAgentHistory({ search: text, page });
    return entries.map(({ agent }) => agent.title);
  };
  expect(await search("fix parser")).toEqual(["Fix the parser", "A parser, to fix later"]);
  expect(await search("prser")).toEqual(["Fix the parser", "A parser, to fix later"]);
  expect(await search("fxp")).toEqual([]);
  const [found] = (await client.fetchAgentHistory({ search: "parser", page })).entries;
  expect(found!.searchMatches).toEqual([{ field: "title", ranges: [{ start: 8, length: 6 }] }]);

  await Promise.all(Array.from({ length: 200 }, (_, index) => make(`Number ${index}, superfix`)));
  const many = await client.fetchAgentHistory({ search: "fix", page });
  expect(many).toMatchObject({ searchTruncated: true, pageInfo: { hasMore: false } });
  // The best ones are among them, in their places by date.
  expect(many.entries).toHaveLength(200);
  expect(many.entries.filter(({ agent }) => agent.title === "Fix the parser")).toHaveLength(1);
  const all = await client.fetchAgentHistory({ page });
  expect([all.entries.length, all.pageInfo.hasMore]).toEqual([200, true]);
});
