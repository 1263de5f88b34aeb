import { setTimeout as wait } from "node:timers/promises";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

/** So long without a word from the page, it has nothing more to ask. */
const quietMs = 2000;
/** For how long an agent is watched that says nothing. */
const silenceSeconds = 5;

/** What has to come over the line between a click on an agent and its conversation, and what a silent agent costs there. */
export async function openAgent(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  let messages = 0;
  let files = 0;
  let lastAt = 0;
  page.on("websocket", (socket) =>
    socket.on("framesent", ({ payload }) => {
      // Signs of life, which also come by themselves.
      if (/"type":"(ping|client_heartbeat)"/.test(String(payload))) return;
      messages += 1;
      lastAt = Date.now();
    }),
  );
  page.on("request", () => (files += 1));
  const settle = async () => {
    do await letPageRest(page, 100);
    while (Date.now() - lastAt < quietMs);
  };
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByText("Commit the change?").waitFor();
  await settle();

  messages = 0;
  files = 0;
  await page.getByRole("tab", { name: /^What does/ }).click();
  await page.getByTestId("user-message").filter({ hasText: "What does" }).waitFor();
  await settle();
  const figures = { messages, files };

  const agent = daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith("What does"))!;
  agent.change({ status: "running", activeTurn: { turnId: "bench", startedAt: new Date().toISOString() } });
  await page.getByTestId("turn-working-elapsed").filter({ visible: true }).waitFor();
  await settle();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  const countStyles = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "RecalcStyleCount")!.value;
  };
  const before = await countStyles();
  await wait(silenceSeconds * 1000);
  const frames = ((await countStyles()) - before) / silenceSeconds;
  await close();
  return [
    // The page, the prompts, the subagents; to be told what is new there, and no longer twice what is new elsewhere.
    {
      name: "from a click on an agent to its conversation: messages to the host, signs of life aside",
      figure: figures.messages,
      bound: 5,
    },
    { name: "from a click on an agent to its conversation: files to load", figure: figures.files, bound: 0 },
    {
      name: "an agent at work that says nothing: frames a second that the page has to work out",
      figure: frames,
      bound: 15,
    },
  ];
}
