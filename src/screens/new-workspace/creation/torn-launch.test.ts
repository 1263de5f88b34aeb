/*
 * Runs the launch code against a fake browser and a fake host that outlive each simulated app.
 * start() loads that code afresh with the fakes in place and returns handles to type, press, give
 * up and read the boxes. One test cuts the app off after 0, 1, 2 and more writes, two play out
 * fixed situations, and play() draws its steps from a seed. The broad checks gather the texts in
 * the boxes and the prompts at the host, so a lost message counts 0 and a doubled one 2. A run has
 * to be ended before the next start takes over from it.
 */
import { expect, test, vi } from "vitest";
import { CreatingHost } from "../../../../tests/fakes/creating-host.ts";
import { createDice } from "../../../../tests/fakes/dice.ts";
import { EndingBrowser } from "../../../../tests/fakes/ending-device.ts";

// What becomes of a new workspace and its first message when the app ends at any moment while they are made.
// LAUNCH_SEED=7 LAUNCH_PLAYS=500 npm test -- --project node src/screens/new-workspace/creation/torn-launch

const firstSeed = Number(process.env["LAUNCH_SEED"] ?? 1);
/**
 * Counts seeds upwards from the first: with LAUNCH_SEED=7 and LAUNCH_PLAYS=500 the seeds 7 to 506
 * are played.
 */
const plays = Number(process.env["LAUNCH_PLAYS"] ?? 10);
const text = "How is 6";
const box = "new-workspace";
const wait = (milliseconds: number) => new Promise<void>((resolve) => void setTimeout(resolve, milliseconds));
const settle = () => vi.advanceTimersByTimeAsync(2000);

/** The app as it starts with what the device holds. */
async function start(browser: EndingBrowser, host: CreatingHost) {
  const { run, keyValueStore, inOneTab, subscribeStoredByOtherTabs } = browser.open();
  const client = host.connect(run);
  // Empties the module registry, so that the imports below build new stores. Only what the browser
  // and the host hold passes from one start to the next, as it would between two loads of the app.
  vi.resetModules();
  // doMock is not hoisted and reaches only later imports. The modules under test are therefore
  // imported dynamically, after these calls, and not at the top.
  vi.doMock("@/device/key-value-store", () => ({ keyValueStore }));
  vi.doMock("@/device/in-one-tab", () => ({ inOneTab }));
  vi.doMock("@/device/other-tabs", () => ({ subscribeStoredByOtherTabs, isOnlyTab: async () => false }));
  vi.doMock("@/agent/draft/draft-tab", () => ({ keepDraftTab() {}, turnDraftTabIntoAgent() {} }));
  vi.doMock("@/session/workspace-layout/get-layout-store", () => ({ getWorkspaceLayoutStore: () => ({}) }));
  const runtime = { acceptAgentSnapshot() {}, acceptWorkspaceSnapshots() {}, getClient: () => client };
  vi.doMock("@/host-runtime/store/get-host-runtime-store", () => ({ getHostRuntimeStore: () => runtime }));
  const { continuePendingSubmission, createDraftAgent, resumeDraftCreations } =
    await import("@/agent/draft/create-draft-agent");
  const { submitDraftCreateRequest } = await import("@/agent/draft/request-draft-agent");
  // Stands in for the move to the new workspace: 20 ms later the tab there takes up the pending
  // submission. The caller does not wait for it, so a run can end between the two.
  const navigateToWorkspace = ({ target, ...place }: any) =>
    void wait(20).then(() => continuePendingSubmission({ ...place, draftId: target?.draftId }));
  vi.doMock("@/replica/opening-workspaces/go-to-workspace", () => ({ navigateToWorkspace }));
  const { workspaceDraftSubmissions } = await import("@/session/create-flow/draft-submission-store");
  const { sessionStore } = await import("@/session/session-store");
  const { getDraftStore, flushDraftPersistStorage } = await import("@/session/drafts/draft-store");
  const { returnToDraft } = await import("@/session/drafts/return-to-draft");
  const { createWorkspaceSlots, launchesInDoubt, resumeLaunches } = await import("./launches.ts");
  const { runCreateChatAgent } = await import("./create-chat-agent.ts");

  const drafts = getDraftStore();
  const { editDraftText, getDraftInput, clearDraftInput } = drafts.getState();
  // Goes up with each call, so that the session store is given a new number though the client
  // stays the same.
  let lines = 0;
  const hearOfLine = () => sessionStore.getState().updateSessionClient("s", client, (lines += 1));
  // Neither is awaited: both begin before the session exists and has its client, so they must cope
  // with a host that is not there yet.
  void resumeDraftCreations();
  void resumeLaunches();
  sessionStore.getState().initializeSession("s", null);
  hearOfLine();

  // Doubles as the mark of the current visit. comeBack() puts a new function here, and a launch
  // that remembers the old one thereby knows that its screen is gone.
  let slotFor = createWorkspaceSlots(undefined);
  let attempt: AbortController | undefined;
  /** Another visit of the screen. */
  function comeBack(): void {
    attempt = undefined;
    slotFor = createWorkspaceSlots(undefined);
  }
  async function create(typed: string, isThere: boolean): Promise<void> {
    const { signal } = (attempt = new AbortController());
    const visit = slotFor;
    const place = { serverId: "s", projectId: "p", iconWorkingDir: "/p" };
    const launching = runCreateChatAgent({
      choice: { serverId: "s", project: { hosts: [place] } as never, isolation: "local", startingRef: null },
      slot: slotFor("s", "p"),
      attempt: {
        signal,
        isStillOnScreen: () => isThere && !signal.aborted && slotFor === visit,
        onNavigated: comeBack,
      },
      draftKey: box,
      message: { text: typed, attachments: [], cwd: "/p" },
      form: { selectedProvider: "a", modeOptions: [], providerDefinitions: [] } as never,
      forkSetup: null,
      supportsForgeSearch: true,
      clearDraft: (lifecycle) => clearDraftInput({ draftKey: box, lifecycle }),
    });
    // A refused launch is an expected outcome here. The tests judge it by where the message is
    // afterwards, not by the error.
    await launching.catch(() => {});
    // Another press or visit may have replaced the attempt meanwhile; only its own may be cleared,
    // or isPending() would forget the newer one.
    if (attempt?.signal === signal) attempt = undefined;
  }
  /** From the tab in the new workspace, into which the message has come back. */
  function sendDraft(key: string, typed: string): void {
    // The id is the part after the last colon: "draft:x:y" gives "y".
    const draftId = key.split(":").at(-1)!;
    const unsent = { text: typed, attachments: [] };
    const kind = workspaceDraftSubmissions.getState().creationByDraftId.has(draftId) ? "workspace" : "agent";
    const creation = { serverId: "s", workspaceId: draftId, draftId, kind, ...unsent, sentAt: Date.now() } as const;
    // The box is emptied before the request goes out. The callback given to createDraftAgent puts
    // the text back under the same key.
    editDraftText({ draftKey: key, text: "" });
    const make = () => submitDraftCreateRequest(creation, { provider: "a", cwd: "/w" });
    createDraftAgent(creation, make, (id) => returnToDraft(key, unsent, [id])).catch(() => {});
  }
  // Leaves out drafts without text, so an empty list means that nothing is unsent.
  const read = () =>
    [...drafts.getState().drafts.keys()].flatMap((key) => {
      const typed = getDraftInput(key)?.text;
      return typed ? [[key, typed] as const] : [];
    });
  return {
    run,
    read,
    hearOfLine,
    flush: flushDraftPersistStorage,
    type: (typed: string) => editDraftText({ draftKey: box, text: typed }),
    isPending: () => attempt !== undefined || launchesInDoubt.getState().byDraftKey.has(box),
    // Covers both forms of waiting that isPending() knows: the attempt of this visit, and a launch
    // in doubt that is kept for the box.
    giveUp() {
      attempt?.abort();
      launchesInDoubt.getState().byDraftKey.get(box)?.giveUp();
    },
    comeBack,
    /** Sends what stands in the boxes. */
    press(isThere: boolean): void {
      // read() has built its list before the first send, so drafts that are emptied or filled by a
      // send do not disturb the loop.
      for (const [key, typed] of read()) {
        if (key === box) void create(typed, isThere);
        else if (key.startsWith("draft:")) sendDraft(key, typed);
      }
    },
  };
}
type App = Awaited<ReturnType<typeof start>>;

const readRecords = ({ device }: Pick<EndingBrowser, "device">) =>
  [...device.entries.keys()].filter((key) => /launch|creation/.test(key));
/**
 * A message that is both in a box and at the host appears twice in this list, and one that is
 * nowhere is missing. Comparing with a single text thus checks for loss and doubling at once.
 */
const findTexts = ({ read }: App, { prompts }: CreatingHost) => [
  ...read().map(([, typed]) => typed),
  ...prompts.values(),
];

/** As they were before an update of the app, which ends it. */
function makeRecordsOlder({ device }: EndingBrowser): void {
  for (const key of readRecords({ device })) {
    // Takes two fields out of each record, so that the next start has to manage without them.
    const { emptied: _, worktreeSlug: _slug, ...older } = JSON.parse(device.entries.get(key)!);
    device.entries.set(key, JSON.stringify(older));
  }
}

test.each([
  { refuses: false, isThere: true, isUpdated: false },
  { refuses: false, isThere: true, isUpdated: true },
  { refuses: false, isThere: false, isUpdated: false },
  { refuses: true, isThere: true, isUpdated: false },
  { refuses: true, isThere: false, isUpdated: false },
])(
  "one press makes one workspace that hears one message, wherever the app ends; the host refuses: $refuses, the person is there: $isThere, the app is updated: $isUpdated",
  async ({ refuses, isThere, isUpdated }) => {
    // Each round grants one write more than the last. The first round whose run survives the press
    // has covered the whole way, and ends the loop.
    for (let writes = 0, isWhole = false; !isWhole; writes += 1) {
      const browser = new EndingBrowser();
      const host = new CreatingHost();
      host.refuses = refuses;
      const app = await start(browser, host);
      await settle();
      // What was written last is not yet on the device.
      app.type(`${text}?`);
      await app.flush();
      app.type(text);
      // Set only now, so that the start and the flushed text use up none of the writes granted to
      // the press.
      app.run.writesLeft = writes;
      app.press(isThere);
      await settle();
      isWhole = !app.run.isOver;
      // A run that survived is ended as well, after isWhole has noted it; otherwise it would go on
      // working beside the next start.
      app.run.isOver = true;
      if (isUpdated) makeRecordsOlder(browser);

      // The second start finds what the first one's recovery left on the device, so recovering
      // must not lose or repeat anything either.
      for (const restart of [1, 2]) {
        const next = await start(browser, host);
        await settle();
        // The device may still hold "How is 6?" where the last edit was cut off. Without the
        // question mark both versions count as the same message.
        const found = findTexts(next, host).map((each) => each.replace("?", ""));
        expect(found, `after ${writes} writes, start ${restart}`).toEqual([text]);
        next.run.isOver = true;
      }
      host.refuses = false;
      const last = await start(browser, host);
      await settle();
      // Sends only what is still in a box. If the host already has the message, read() is empty
      // and the press does nothing, so one prompt and one workspace are right in either case.
      last.press(true);
      await settle();
      const end = [last.read(), host.prompts.size, host.workspaces.size, readRecords(browser)];
      expect(end, `after ${writes} writes, pressed again`).toEqual([[], 1, 1, []]);
      last.run.isOver = true;
    }
  },
);

test("who no longer waits and presses again gets the workspace that the host is still making", async () => {
  const host = new CreatingHost();
  const app = await start(new EndingBrowser(true), host);
  await settle();
  app.type(text);
  app.press(true);
  // The person gives up 100 ms after the first press, and presses again 50 ms later.
  await vi.advanceTimersByTimeAsync(100);
  app.giveUp();
  await vi.advanceTimersByTimeAsync(50);
  app.press(true);
  await settle();
  expect([app.read(), host.workspaces.size, host.conflicts]).toEqual([[], 1, []]);
});

test("a message makes its own workspace after another tab has gone on with the one that had failed here", async () => {
  const [browser, host] = [new EndingBrowser(), new CreatingHost()];
  const tabs = [await start(browser, host), await start(browser, host)] as const;
  await settle();
  host.refuses = true;
  tabs[0].type(text);
  tabs[0].press(false);
  await settle();
  host.refuses = false;
  // Nothing is typed in this tab: it sends what it shows of the draft from the first one.
  tabs[1].press(false);
  await settle();
  tabs[0].type("And 7");
  tabs[0].press(false);
  await settle();
  expect([...host.prompts.values()]).toEqual([text, "And 7"]);
});

/** Tabs that come and go, a line that does too, and a person who presses and edits. Gives what was wrong at the end. */
async function play(seed: number): Promise<string[]> {
  const { roll, pick } = createDice(seed);
  const browser = new EndingBrowser(roll(2) > 0);
  const host = new CreatingHost();
  const steps: string[] = [];
  const tabs = [await start(browser, host)];
  await settle();
  let messages = 0;
  // The text that stood in the box when the person stopped waiting or left the screen with a
  // launch pending. It may not be edited from then on.
  let left: string | undefined;
  const setLine = (isAway: boolean) => {
    host.isAway = isAway;
    for (const { hearOfLine } of tabs) hearOfLine();
  };
  const step = async (): Promise<string> => {
    const index = roll(tabs.length);
    // Nobody is in two tabs at once: by now both show the same.
    if (tabs.length > 1) await vi.advanceTimersByTimeAsync(600);
    const tab = tabs[index]!;
    const typed = new Map(tab.read()).get(box);
    // One throw picks the action: below 25 types, below 55 presses, below 62 turns refusal, below
    // 72 turns the line. From 72 the order of the checks matters: an 80 gives up if the host is
    // away and the tab is pending, and otherwise loads the tab anew.
    const dice = roll(100);
    if (dice < 25) {
      // A message that is on its way is locked.
      if (tabs.some(({ isPending }) => isPending())) return "";
      // Changed now, it would be another message: the host may have the first one.
      if (typed && typed === left) return "";
      // Edits append a dot and keep the number, "m1" to "m1." to "m1..", so a message can be
      // traced however often it was changed.
      const next = typed ? `${typed}.` : `m${(messages += 1)}`;
      tab.type(next);
      await tab.flush();
      return `tab ${index} types ${next}`;
    }
    if (dice < 55) {
      if (tab.isPending()) return "";
      const isThere = roll(2) > 0;
      // Noted before the press, which may empty the boxes.
      const sent = JSON.stringify(tab.read());
      tab.press(isThere);
      return `tab ${index} presses${isThere ? "" : " and leaves"}: ${sent}`;
    }
    if (dice < 62) {
      host.refuses = !host.refuses;
      return `the host refuses: ${host.refuses}`;
    }
    if (dice < 72) {
      setLine(!host.isAway);
      return `the host is away: ${host.isAway}`;
    }
    if (host.isAway && tab.isPending() && dice < 85) {
      tab.giveUp();
      left = typed;
      return `tab ${index} no longer waits`;
    }
    if (dice < 77) {
      if (tab.isPending()) left = typed;
      tab.comeBack();
      return `tab ${index} shows the screen anew`;
    }
    if (dice < 92) {
      // Leaves the old run 0 to 3 writes and a short while to use them, then ends it in any case.
      // The new app takes its place in the list, while another tab runs on.
      tab.run.writesLeft = roll(4);
      await vi.advanceTimersByTimeAsync(pick([0, 50, 300]));
      tab.run.isOver = true;
      tabs[index] = await start(browser, host);
      await vi.advanceTimersByTimeAsync(pick([0, 50, 2000]));
      return `tab ${index} is loaded anew`;
    }
    if (tabs.length > 1 || browser.isPhone) return "";
    tabs.push(await start(browser, host));
    await settle();
    return "a second tab is opened";
  };
  // The random pauses let a step fall into the middle of an earlier one. A step that was not
  // possible gives an empty string and still uses up its turn.
  for (let count = 0; count < 25; count += 1) {
    const done = await step();
    if (done) steps.push(done);
    await vi.advanceTimersByTimeAsync(pick([0, 10, 100, 250, 1000]));
  }
  steps.push("all comes to rest");
  host.refuses = false;
  setLine(false);
  await settle();
  await settle();
  const faults: string[] = [];
  const look = (app: App, when: string) => {
    const texts = findTexts(app, host).join("\n");
    for (let message = 1; message <= messages; message += 1) {
      // Splitting gives one piece more than there are matches. The word boundary lets m1 match
      // "m1.." but not "m12".
      const count = texts.split(new RegExp(`m${message}\\b`)).length - 1;
      const found = () => JSON.stringify([app.read(), [...host.prompts]]);
      if (count !== 1) faults.push(`${when}, m${message} is there ${count} times: ${found()}`);
    }
  };
  look(tabs[0]!, "At last");
  // All tabs must be over before the last start, so that it alone deals with what they left.
  for (const { run } of tabs) run.isOver = true;
  const last = await start(browser, host);
  await settle();
  look(last, "After the next start");
  last.press(true);
  await settle();
  look(last, "Sent");
  if (host.workspaces.size !== host.prompts.size)
    faults.push(`${host.workspaces.size} workspaces for ${host.prompts.size} messages`);
  if (host.conflicts.length > 0) faults.push(`${host.conflicts.join()} was asked for while its fate was`);
  const records = readRecords(browser);
  if (records.length > 0) faults.push(`There is still ${records.join()}`);
  last.run.isOver = true;
  return faults.length > 0 ? [`Seed ${seed}:`, ...steps, ...faults] : [];
}

test("whatever happens meanwhile, each message makes one workspace and is in one place", async () => {
  // The plays run one after another, since each start resets the modules and mocks that they
  // share. A failure prints the seed, the steps and the faults in place of the empty string.
  for (let seed = firstSeed; seed < firstSeed + plays; seed += 1) expect((await play(seed)).join("\n")).toBe("");
}, 1_800_000);
