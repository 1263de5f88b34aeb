import type { Browser, Page } from "playwright-core";
import type { SessionStore } from "../../src/session/session-store.ts";
import type { ShownConversation } from "../../tests/fakes/shown-conversation.ts";
import { followModules } from "../follow-modules.ts";

/** What the app knows of a message that was sent from its page. Only what was rejected is called failed. */
export type MessageFate = "sent" | "accepted" | "rejected";

const fateKey = "live-play:";

interface Watched {
  sessionStore: SessionStore;
}

/** Gets hold of the app's store, and notes what becomes of messages, through reloads too. Runs in the page. */
function watchApp(prefix: string): void {
  Object.assign(globalThis, {
    onModule({ sessionStore }: Partial<Watched>) {
      if (sessionStore) watch(sessionStore);
    },
  });

  function note(id: string | undefined, fate: MessageFate): void {
    // A tab that comes too late to handle a message takes it off its own screen, whatever became of it. A tab whose
    // sending has really failed keeps it on the device until its text is back.
    if (fate === "rejected" && localStorage.getItem(`@ruvak:sent-message:${id}`) === null) return;
    localStorage.setItem(prefix + id, fate);
  }

  function watch(sessionStore: SessionStore): void {
    Object.assign(globalThis, { sessionStore });
    const { beginAgentMessageSubmission, acceptAgentMessageSubmission, rejectAgentMessageSubmission } =
      sessionStore.getState();
    sessionStore.setState({
      beginAgentMessageSubmission(serverId, agentId, message, options) {
        beginAgentMessageSubmission(serverId, agentId, message, options);
        note(message.clientMessageId, "sent");
      },
      acceptAgentMessageSubmission(serverId, agentId, id) {
        acceptAgentMessageSubmission(serverId, agentId, id);
        note(id, "accepted");
      },
      rejectAgentMessageSubmission(serverId, agentId, id) {
        note(id, "rejected");
        return rejectAgentMessageSubmission(serverId, agentId, id);
      },
    });
  }
}

/** The app in a browser of its own, and a person who uses it. */
export class WatchedPage {
  readonly #page: Page;
  #address: string;
  #hasModel = false;
  /** Errors that the page did not handle. */
  readonly errors: string[] = [];

  static async open(browser: Browser, address: string, workspace: string): Promise<WatchedPage> {
    const context = await browser.newContext();
    await context.addInitScript(watchApp, fateKey);
    await context.addInitScript(followModules);
    const page = new WatchedPage(await context.newPage(), address);
    await page.load();
    await page.#page.getByRole("button", { name: workspace }).first().click();
    await page.#page.getByRole("tablist").waitFor();
    page.#address = page.#page.url();
    return page;
  }

  private constructor(page: Page, address: string) {
    this.#page = page;
    this.#address = address;
    page.on("pageerror", (error) => this.errors.push(String(error.stack)));
  }

  /** The same in another tab. */
  async openBeside(): Promise<WatchedPage> {
    const page = new WatchedPage(await this.#page.context().newPage(), this.#address);
    page.#hasModel = this.#hasModel;
    await page.load();
    return page;
  }

  /** Tries again until the page answers. */
  load(): Promise<void> {
    return this.#open(this.#address);
  }

  async #open(address: string): Promise<void> {
    while (!(await this.#page.goto(address).catch(() => null))?.ok()) await this.#page.waitForTimeout(200);
  }

  /** By key, since a notice can lie over the tab for as long as the pointer rests there. */
  async showAgent(title: string): Promise<void> {
    await this.#page.getByRole("tab", { name: title }).press("Space");
  }

  /** Says something to the agent that is shown, or lets it wait while the agent is at work. What has come back goes along. */
  async say(text: string, waits = false): Promise<void> {
    const field = this.#page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    await field.press("ControlOrMeta+End");
    await this.#page.keyboard.insertText(`\n${text}`);
    await field.press(waits ? "ControlOrMeta+Enter" : "Enter");
  }

  /**
   * Asks for a new workspace, at this address, with an agent that is told the text. False when the field is locked: what
   * was sent from it before is still on its way.
   */
  async createWorkspace(path: string, text: string): Promise<boolean> {
    await this.#open(new URL(path, this.#address).href);
    if (!this.#hasModel) await this.#chooseModel();
    const field = this.#page.getByRole("textbox", { name: /^Message/ });
    await field.press("ControlOrMeta+End");
    await this.#page.keyboard.insertText(`\n${text}`);
    if (!(await field.inputValue()).includes(text)) return false;
    await field.press("Enter");
    return true;
  }

  /** The app remembers it from the first workspace on. */
  async #chooseModel(): Promise<void> {
    this.#hasModel = true;
    await this.#page.getByRole("button", { name: "Model: Select model" }).click();
    await this.#page.getByRole("button", { name: "Scripted" }).click();
    await this.#page.getByRole("button", { name: "Steady", exact: true }).click();
  }

  /** Presses a button beside the message field, if it is there just now. */
  async press(name: "Stop agent" | "Send queued message now"): Promise<void> {
    const button = this.#page.getByRole("button", { name }).filter({ visible: true }).first();
    await button.click({ timeout: 200 }).catch(() => {});
  }

  /** Every text that this device still has to do something about. */
  readUnsent(): Promise<string> {
    return this.#page.evaluate(() =>
      Object.entries(localStorage)
        .filter(([key]) => /drafts$|queued-messages$|:sent-message:/.test(key))
        .map(([, text]) => text as string)
        .join("\n"),
    );
  }

  async readMessages(): Promise<Map<string, MessageFate>> {
    const entries = await this.#page.evaluate(
      (prefix) =>
        Object.entries(localStorage).flatMap(([key, fate]) =>
          key.startsWith(prefix) ? [[key.slice(prefix.length), fate as MessageFate] as const] : [],
        ),
      fateKey,
    );
    return new Map(entries);
  }

  /** Whether the app has a line to its host. */
  isOnline(): Promise<boolean> {
    return this.#page.evaluate(() => {
      const { sessionStore } = globalThis as unknown as Partial<Watched>;
      const [session] = sessionStore?.getState().sessions.values() ?? [];
      return session?.client?.isConnected === true;
    });
  }

  /** Whether the app is still sending a message. */
  isSending(): Promise<boolean> {
    return this.#page.evaluate(() =>
      Object.entries(localStorage).some(
        ([key, record]) =>
          /:(sent-message|draft-creation):/.test(key) ||
          // That of one which has come to nothing stays for the next try.
          (key.includes(":workspace-launch:") && !(record as string).includes('"fate":"failed"')),
      ),
    );
  }

  /** Whether something waits for an agent to finish. */
  isWaiting(): Promise<boolean> {
    return this.#page.evaluate(() => (localStorage["@ruvak:queued-messages"] ?? "[]") !== "[]");
  }

  /** What the app holds of the agent's conversation. */
  async read(agentId: string): Promise<ShownConversation & { hasOlder: boolean }> {
    return this.#page.evaluate((id) => {
      const { sessionStore } = globalThis as unknown as Watched;
      const [session] = sessionStore.getState().sessions.values();
      const lanes = [session?.agentStreamTail.get(id), session?.agentStreamHead.get(id)];
      return {
        items: lanes.flatMap((items) => items ?? []),
        range: session?.agentTimelineCursor.get(id),
        hasOlder: session?.agentTimelineHasOlder.get(id) ?? false,
      };
    }, agentId);
  }

  /**
   * Gives the page a window in which no row is left out for being out of sight, until the callback is done: what is drawn
   * late, such as a diagram, would begin anew with each change of size.
   */
  async whileTall<T>(callback: () => Promise<T>): Promise<T> {
    const size = this.#page.viewportSize()!;
    await this.#page.setViewportSize({ width: 600, height: 60_000 });
    try {
      return await callback();
    } finally {
      await this.#page.setViewportSize(size);
    }
  }

  /**
   * As a person reads it in a tall window, with all that was said earlier. Times are left out: the device and the daemon
   * each have their own. So is whether a turn was stopped, which only the device knows that has seen it.
   */
  async readScreen(): Promise<string> {
    const conversation = this.#page.getByTestId("conversation").filter({ visible: true });
    await conversation.hover();
    let first: string | undefined;
    for (let quiet = 0; quiet < 3; quiet += 1) {
      await this.#page.mouse.wheel(0, -1_000_000);
      await this.#page.waitForTimeout(200);
      const next = await conversation.evaluate(
        (element) => element.querySelector<HTMLElement>("[data-history-row-id]")?.dataset["historyRowId"],
      );
      if (next !== first) quiet = 0;
      first = next;
    }
    // A picture that can't be had says so after a few attempts.
    const spinner = conversation.getByRole("progressbar").first();
    await spinner.waitFor({ state: "hidden", timeout: 10_000 }).catch(() => {});
    const text = await conversation.innerText();
    return text.replaceAll(/^(Worked for .*|Stopped( after .*)?|\d+:\d+ [AP]M)$/gm, "").replaceAll(/\n+/g, "\n");
  }

  /** With the tabs beside it. */
  close(): Promise<void> {
    return this.#page.context().close();
  }
}
