import type { Page } from "playwright-core";
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const pages = [
  "Host",
  "Connections",
  "Pair a device",
  "Agents",
  "Metadata generation",
  "Workspaces",
  "Usage",
  "Terminals",
  "Plugins",
  "Providers",
];

async function choosePage(page: Page, name: string): Promise<void> {
  await page.getByRole("navigation", { name: "Settings" }).getByRole("button", { name, exact: true }).click();
  await page.getByRole("heading", { name, exact: true, level: 1 }).waitFor();
  await letPageRest(page, 300);
}

/** What a host's pages ask of it, fetch and draw. */
export async function hostSettings(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  const asked = new Map<string, number>();
  daemon.host.faults.beforeRequest = ({ type }) => {
    asked.set(type, (asked.get(type) ?? 0) + 1);
  };
  /** Of the catalogue of agents, which only the last page needs. */
  let earlyFiles = 0;
  let isEarly = true;
  page.on("response", async (response) => {
    if (!response.url().endsWith(".js")) return;
    const isCatalog = (await response.text()).includes("agoragentic-mcp");
    if (isCatalog && isEarly) earlyFiles += 1;
  });
  await prepareToCountDraws(page);
  await page.goto(`http://127.0.0.1:${daemon.port}/settings`);
  for (const name of pages) {
    if (name === "Providers") isEarly = false;
    await choosePage(page, name);
  }

  const others = '[data-testid^="provider-row-"]:not([data-testid="provider-row-codex"])';
  const change = () => daemon.host.world.config.apply({ providers: { codex: { enabled: false } } });
  const draws = await countDraws(page, others, change);

  await choosePage(page, "Connections");
  const latency = page.getByTestId("connection-latency");
  const before = await latency.textContent();
  const drawsOfLatency = await countDraws(page, '[data-testid="host-connections"]', async () => {
    while ((await latency.textContent()) === before) await letPageRest(page, 50);
  });
  await close();
  return [
    {
      name: "all pages of a host: requests for its configuration",
      figure: asked.get("get_daemon_config_request") ?? 0,
      bound: 1,
    },
    {
      name: "the page with a host's skills: requests for them",
      figure: asked.get("agent.skills.get_status.request") ?? 0,
      bound: 1,
    },
    { name: "files with the catalogue of agents, before it is shown", figure: earlyFiles, bound: 0 },
    { name: "a provider that changes: components drawn in the rows of others", figure: draws, bound: 0 },
    // What shows the time, and its text: when the connection is looked at, and when it has answered.
    { name: "a connection's latency that changes: components drawn in the list", figure: drawsOfLatency, bound: 4 },
  ];
}
