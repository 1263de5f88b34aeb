import { execFileSync } from "node:child_process";
import { cpSync, readdirSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, inject, test, vi } from "vitest";
import { startDaemon, type Daemon } from "../../daemon/daemon.ts";
import { startRelay, type Relay } from "../../daemon/relay/relay.ts";
import { Speech } from "../../daemon/world/speech/speech.ts";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import { buildSchedulesRoute } from "../../src/navigation/app-routes.ts";
import { buildHostWorkspaceOpenRoute, buildHostWorkspaceRoute } from "../../src/navigation/host-routes.ts";
import { buildPluginSurfaceRoute } from "../../src/navigation/plugin-routes.ts";
import {
  buildSettingsHostSectionRoute,
  buildSettingsRoute,
  type HostSectionSlug,
} from "../../src/navigation/settings-routes.ts";
import { toneSpeech } from "../tone-speech/commands.ts";
import { visitPhone, type PhoneVisit } from "./visit-phone.ts";

const phone = inject("phone");
const folders: string[] = [];
async function makeFolder(): Promise<string> {
  const made = await mkdtemp(join(tmpdir(), "ruvak-"));
  folders.push(made);
  return made;
}

let relay: Relay;
let daemon: Daemon;
/** Of the daemon's own data. */
let folder: string;
/** What the phone keeps. */
let home: string;
/** What a phone keeps whose person has added the daemon. */
let homeWithHost: string;

beforeAll(async () => {
  if (!phone) return;
  folder = await makeFolder();
  relay = await startRelay({ port: 0 });
  daemon = await startDaemon({
    port: 0,
    dist: folder,
    home: folder,
    speed: Infinity,
    demo: true,
    relay: relay.endpoint,
    isRelayOn: true,
  });
  home = homeWithHost = await makeFolder();
  await visit(`await phone.untilAsked(20);
    phone.answer("Add host");
    await phone.until("Add a project", 20);
    await phone.wait(1500);`);
});
beforeEach(async () => {
  home = await makeFolder();
});
afterAll(async () => {
  await daemon?.close();
  relay?.close();
  for (const made of folders) await rm(made, { recursive: true, force: true });
});

type Options = Partial<PhoneVisit> & { on?: "ios" | "android"; isAlone?: boolean };

function visit(steps: string, { on = "ios", isAlone = false, ...options }: Options = {}): Promise<string[]> {
  const { engine, bundles } = phone!;
  if (!isAlone && home !== homeWithHost && readdirSync(home).length === 0)
    cpSync(homeWithHost, home, { recursive: true });
  return visitPhone({
    engine,
    bundle: bundles[on],
    home,
    visit: steps,
    ...(!isAlone && { daemonPort: daemon.port }),
    ...options,
  });
}

/** Leads straight to the agent that waits for an answer. */
function tapQuestion() {
  const { identity, world } = daemon.host;
  const { id: workspaceId } = world.workspaces.directory.entries.find(({ name }) => name === "csv-export")!;
  const [agent] = world.agents.inWorkspace(workspaceId);
  return { tappedNotification: { serverId: identity.serverId, workspaceId, agentId: agent!.id } };
}
const seeQuestion = `await phone.until("How should the file look?", 20);`;

/** Each pair says what is pressed, and what is there after it. */
const follow = (...steps: [press: string, until: string][]) =>
  steps
    .map(
      ([press, until]) => `await phone.press(${JSON.stringify(press)}); await phone.until(${JSON.stringify(until)});`,
    )
    .join("\n");

test.skipIf(!phone).for(["ios", "android"] as const)(
  "on a new %s phone a person comes to an agent, and answers it; the next start has it without the host",
  async (on) => {
    await visit(`await phone.until("Add a project");`, { on });
    const answering = visit(
      `${seeQuestion}
      await phone.type("Message agent...", "Semicolons, please");
      await phone.press("Send and steer");
      await phone.until("Semicolons, please");
      await phone.wait(1500);`,
      { on, ...tapQuestion() },
    );
    await expect(answering).resolves.toBeDefined();
    const next = visit(`await phone.until("Semicolons, please");`, { on, isAlone: true, ...tapQuestion() });
    await expect(next).resolves.toBeDefined();
  },
);

test.skipIf(!phone)("in a conversation of weeks a person looks into a tool call, and reads further back", async () => {
  const { identity, world } = daemon.host;
  const agent = world.agents.all.find(({ snapshot }) => snapshot.title === "Every dinner so far")!;
  const { workspaceId } = agent.snapshot;
  const asked = new Set<unknown>();
  daemon.host.faults.beforeRequest = async (message) => {
    if (message.type === "fetch_agent_timeline_request") asked.add(message.direction);
  };
  const reading = visit(
    `await phone.until("Edit", 20);
    await phone.press("Edit");
    await phone.until("+## Theo's kitchen");
    await phone.press("Close");
    for (const y of [5000, 10_000, 15_000, 20_000]) {
      await phone.scroll("conversation", y);
      await phone.wait(500);
    }
    await phone.until("Scroll to bottom");`,
    { tappedNotification: { serverId: identity.serverId, workspaceId, agentId: agent.id } },
  );
  await expect(reading).resolves.toBeDefined();
  expect([...asked]).toContain("before");
});

test.skipIf(!phone)("a spoken message takes pictures and files of the phone along", async () => {
  const { world } = daemon.host;
  world.speech = new Speech(toneSpeech);
  const { tappedNotification } = tapQuestion();
  const prompt = vi.spyOn(
    world.agents.all.find(({ id }) => id === tappedNotification.agentId)!,
    "prompt",
  );
  const lines = await visit(
    `${seeQuestion}
    for (const [way, sign] of [
      ["Paste image", "Open image attachment"],
      ["Add image", "Open image attachment"],
      ["Upload file", "notes.txt"],
    ]) {
      await phone.press("Add attachment");
      await phone.until(way);
      await phone.press(way);
      await phone.until(sign);
      // Until its menu has sunk, the button is covered.
      await phone.wait(500);
    }
    await phone.press("Start dictation");
    await phone.until("Cancel dictation");
    await phone.say("one two three four");
    // Two presses in less time are a double tap.
    await phone.wait(300);
    await phone.press("Insert transcription and send");
    await phone.until("one two three four");
    await phone.wait(1000);`,
    { tappedNotification },
  );
  const [sent] = prompt.mock.calls.at(-1)!;
  expect([sent.text, sent.images?.length, sent.attachments?.length]).toEqual(["one two three four", 2, 1]);
  const uses = lines.filter((line) => line.includes("microphone"));
  expect(uses).toEqual(["[native] the microphone opens", "[native] the microphone closes"]);
});

test.skipIf(!phone)("a pairing link adds its host through the relay, once the person says so", async () => {
  const link = new URL(daemon.pairingUrl!);
  const pairing = visit(
    `await phone.untilAsked();
    phone.answer("Add host");
    await phone.until("Add a project", 20);
    await phone.wait(1500);`,
    { isAlone: true, launchUrl: `ruvak://pair${link.hash}` },
  );
  await expect(pairing).resolves.toBeDefined();
  await expect(visit(seeQuestion, { isAlone: true, ...tapQuestion() })).resolves.toBeDefined();
});

test.skipIf(!phone)("on a new phone the camera finds the host whose code it sees", async () => {
  const scanning = visit(
    `await phone.until("Scan a QR code", 20);
    await phone.press("Scan a QR code");
    await phone.until("Scan pairing code");
    await phone.wait(500);
    await phone.scan(${JSON.stringify(daemon.pairingUrl)});
    await phone.until("Add a project", 20);`,
    { isAlone: true },
  );
  await expect(scanning).resolves.toBeDefined();
});

test.skipIf(!phone)(
  "a tapped notification leads a cold start to a workspace that the phone does not know yet",
  async () => {
    await visit(`await phone.until("Add a project");`);
    const client = new DaemonClient({ url: `ws://127.0.0.1:${daemon.port}/ws`, clientId: "another" });
    const { id, workspaceId } = await client
      .connect()
      .then(() => client.createAgent({ provider: "scripted", cwd: folder }));
    await client.sendAgentMessage(id, "Only just begun");
    await client.close();
    const tapping = visit(`await phone.until("Only just begun");`, {
      tappedNotification: { serverId: daemon.host.identity.serverId, workspaceId, agentId: id },
    });
    await expect(tapping).resolves.toBeDefined();
  },
);

test.skipIf(!phone)(
  "however often one looks in, Android's back key leads from a workspace to the first screen, and from there out of the app",
  async () => {
    await visit(`await phone.until("Add a project");`, { on: "android" });
    const { serverId, workspaceId } = tapQuestion().tappedNotification;
    const lines = await visit(
      `await phone.until("Add a project");
      for (let visits = 0; visits < 3; visits += 1) {
        phone.openLink("ruvak://${buildHostWorkspaceRoute(serverId, workspaceId)}");
        ${seeQuestion}
        await phone.goBack();
        await phone.until("Add a project");
      }
      await phone.goBack();`,
      { on: "android" },
    );
    expect(lines).toContain("[native] leaves the app");
  },
);

test.skipIf(!phone)("a link leads to a terminal, where a person types, pastes and reads", async () => {
  const { serverId, workspaceId } = tapQuestion().tappedNotification;
  const terminal = await daemon.host.world.terminals.create({
    cwd: folder,
    workspaceId,
    command: "/bin/sh",
    args: ["-c", "echo What now; read answer; echo So you say $answer; sleep 60"],
  });
  const typing = visit(
    `await phone.until("Add a project");
    phone.copy(", please");
    phone.openLink("ruvak://${buildHostWorkspaceOpenRoute(serverId, workspaceId, `terminal:${terminal.info.id}`)}");
    await phone.until("What now", 20);
    await phone.type("Terminal input", " yes");
    await phone.press("Paste");
    await phone.press("Enter");
    await phone.until("So you say yes, please");`,
  );
  await expect(typing).resolves.toBeDefined();
  terminal.kill();
});

test.skipIf(!phone)("what plugins bring is drawn, and their lists and menus work", async () => {
  const { serverId } = daemon.host.identity;
  const surface = visit(`await phone.until("At work", 20); await phone.until(${JSON.stringify(hostname())});`, {
    launchUrl: `ruvak:/${buildPluginSurfaceRoute(serverId, "paper", { kind: "sidebar", id: "agents" })}`,
  });
  await expect(surface).resolves.toBeDefined();
  const panel = visit(
    `${seeQuestion}
    await phone.until("Notes", 20);
    await phone.press("Notes");
    await phone.until("Show all notes");
    await phone.press("Show all notes");
    await phone.until("The newest receipt belongs on top.");`,
    tapQuestion(),
  );
  await expect(panel).resolves.toBeDefined();
});

test.skipIf(!phone)("each page of the app's own settings opens from their list, without a host", async () => {
  const pages = {
    General: "When the agent is working",
    Appearance: "Message size",
    Sidebar: "Sidebar items",
    Chat: "Expand reasoning",
    Terminal: "Terminal history",
    Diagnostics: "Older terminal",
    About: "App version",
  };
  const looking = visit(
    `for (const [name, sentence] of ${JSON.stringify(Object.entries(pages))}) {
      await phone.until(name, 20);
      await phone.press(name);
      await phone.until(sentence);
      await phone.goBack();
    }`,
    { on: "android", isAlone: true, launchUrl: `ruvak:/${buildSettingsRoute()}` },
  );
  await expect(looking).resolves.toBeDefined();
});

test.skipIf(!phone)("the sidebar leads to every room, and the explorer to the files", async () => {
  const rooms = { History: "Search history", Schedules: "Look after the receipts" };
  const pages = {
    Projects: "Edit supper",
    Connections: "TCP (localhost:6767)",
    "Pair a device": "Show a code to scan with your phone",
    Agents: "Browser tools",
    "Metadata generation": "Model choice",
    Workspaces: "Archive merged PR workspaces",
    Providers: "Not installed",
    Usage: "Plan usage",
    Terminals: "Terminal profiles",
    Plugins: "Plugins are trusted code",
  };
  const looking = visit(
    `${seeQuestion}
    for (const [name, sentence] of ${JSON.stringify(Object.entries(rooms))}) {
      await phone.press("Open menu");
      await phone.until(name);
      await phone.press(name);
      await phone.until(sentence);
      await phone.goBack();
      ${seeQuestion}
    }
    await phone.press("Open menu");
    await phone.until("Settings");
    await phone.press("Settings");
    for (const [name, sentence] of ${JSON.stringify(Object.entries(pages))}) {
      await phone.until(name);
      await phone.press(name);
      await phone.until(sentence);
      await phone.goBack();
    }
    await phone.goBack();
    ${seeQuestion}
    await phone.press("Open Explorer sidebar");
    await phone.until("Files");
    await phone.press("Files");
    await phone.until("package.json");
    await phone.press("package.json");
    await phone.until("Who owes what after a shared dinner");`,
    { on: "android", ...tapQuestion() },
  );
  await expect(looking).resolves.toBeDefined();
});

test.skipIf(!phone)("each form of a host's settings opens, and Android's back key closes it alone", async () => {
  const { serverId } = daemon.host.identity;
  const forms: [HostSectionSlug, press: string, until: string][] = [
    ["host", "Rename host", "Rename"],
    ["pair-device", "Show a code to scan", "Pairing QR code"],
    ["agents", "New profile", "agent-profile-name-input"],
    ["providers", "Open Claude", "provider-settings-search"],
    ["terminals", "Edit profile", "Edit terminal profile"],
  ];
  const visits = forms.map(
    ([section, press, until]) => `phone.openLink("ruvak:/${buildSettingsHostSectionRoute(serverId, section)}");
      await phone.until("${press}");
      ${follow([press, until])}
      // It is the form's once that has come to rest.
      await phone.wait(800);
      await phone.goBack();
      await phone.untilGone("${until}");
      await phone.until("${press}");`,
  );
  const looking = visit(
    `${seeQuestion}
    ${visits.join("\n")}
    phone.openLink("ruvak:/${buildSettingsHostSectionRoute(serverId, "projects")}");
    await phone.until("Edit supper");
    ${follow(["Edit supper", "Worktree setup commands"])}`,
    { on: "android", ...tapQuestion() },
  );
  await expect(looking).resolves.toBeDefined();
});

test.skipIf(!phone)("the explorer shows a workspace's changes, and its pull request with the checks", async () => {
  const { identity, world } = daemon.host;
  const handbook = world.workspaces.directory.entries.find(({ name }) => name === "handbook")!;
  execFileSync("git", ["switch", "--quiet", "forge/failed"], { cwd: handbook.workspaceDirectory });
  const looking = visit(
    `${seeQuestion}
    await phone.press("Open menu");
    await phone.until("supper, main, Needs input");
    await phone.press("supper, main, Needs input");
    await phone.until("Commit the change?");
    await phone.press("Open Explorer sidebar");
    await phone.until("git-diff-scroll");
    await phone.until("split.js");
    await phone.press("Close Explorer sidebar");
    phone.openLink("ruvak://${buildHostWorkspaceRoute(identity.serverId, handbook.id)}");
    await phone.until("Ten rules, and why");
    await phone.press("Open Explorer sidebar");
    await phone.until("explorer-tab-pr");
    await phone.press("explorer-tab-pr");
    await phone.until("pr-pane-check-group-failure");`,
    tapQuestion(),
  );
  await expect(looking).resolves.toBeDefined();
});

test.skipIf(!phone)("a person makes a schedule, adds a project, and begins a workspace in it", async () => {
  const garden = await makeFolder();
  const pathField = "Search directories or enter a path...";
  const chooseModel = follow(["model-provider-scripted", "Steady"], ["Steady", "Model: Steady"]);
  const making = visit(
    `await phone.until("Look after the receipts", 20);
    ${follow(["New schedule", "Create schedule"])}
    await phone.type("Prompt", "Water the plants");
    ${follow(
      ["schedule-project", "trips"],
      ["trips", "combined-model-selector"],
      ["combined-model-selector", "model-provider-scripted"],
    )}
    ${chooseModel}
    ${follow(
      ["schedule-form-submit", "Edit schedule Water the plants"],
      ["Open menu", "Add project"],
      ["Add project", "Search for directory"],
      ["Search for directory", pathField],
    )}
    await phone.type("${pathField}", "${garden}");
    await phone.until("${garden}");
    ${follow([garden, "Create workspace"])}
    await phone.type("Message agent...", "What grows here?");
    ${follow(["combined-model-selector", "agent-controls-model"], ["agent-controls-model", "model-provider-scripted"])}
    ${chooseModel}
    ${follow(["Create workspace", "You said"])}
    await phone.until("What grows here?");`,
    { launchUrl: `ruvak:/${buildSchedulesRoute()}` },
  );
  await expect(making).resolves.toBeDefined();
});

test.skipIf(!phone)("each menu and list opens, and a screen reader finds the way out of it", async () => {
  const { identity, world } = daemon.host;
  const failed = world.workspaces.directory.entries.find(({ name }) => name === "newer-node")!;
  const leave = `await phone.press("way-out"); await phone.untilGone("way-out");`;
  const inWorkspace = {
    "Git actions": "Switch branch",
    "Workspace scripts": "Run page script",
    "workspace-tab-switcher-trigger": "Switch tab",
    "workspace-header-menu-trigger": "Copy branch name",
  };
  const inSidebar = { Help: "What's new", "Display options": "Group by", Hosts: "Add host" };
  const looking = visit(
    `await phone.until("Can we upgrade anything?", 20);
    for (const [name, sentence] of ${JSON.stringify(Object.entries(inWorkspace))}) {
      await phone.until(name);
      await phone.press(name);
      await phone.until(sentence);
      ${leave}
    }
    ${follow(["Open menu", "Schedules"])}
    for (const [name, sentence] of ${JSON.stringify(Object.entries(inSidebar))}) {
      await phone.press(name);
      await phone.until(sentence);
      ${leave}
    }
    ${follow(
      ["Hosts", `Open ${hostname()} settings`],
      [`Open ${hostname()} settings`, "Takes the host off this device."],
      ["Back", "Metadata generation"],
      ["Back", "Can we upgrade anything?"],
      ["Open menu", "Import session"],
      ["Import session", "Why amounts are cents"],
      ["Close", "Search"],
      ["sidebar-search", "command-center-input"],
    )}
    await phone.type("command-center-input", "csv-export");
    ${follow([`command-center-workspace-${identity.serverId}:${tapQuestion().tappedNotification.workspaceId}`, "How should the file look?"])}`,
    { launchUrl: `ruvak:/${buildHostWorkspaceRoute(identity.serverId, failed.id)}` },
  );
  await expect(looking).resolves.toBeDefined();
});

test.skipIf(!phone)("a tablet has the sidebar, the conversation and the explorer side by side", async () => {
  const looking = visit(
    `${seeQuestion}
    ${follow(
      ["Open menu", "newer-node"],
      ["Open Explorer sidebar", "explorer-tab-files"],
      ["explorer-tab-files", "package.json"],
      ["package.json", "Who owes what after a shared dinner"],
      ["workspace-new-tab-button", "Terminal profiles"],
    )}
    await phone.goBack();
    ${follow(["changes-primary-cta-caret", "Update from main"])}`,
    { on: "android", isTablet: true, ...tapQuestion() },
  );
  await expect(looking).resolves.toBeDefined();
});
