import type { BrowserAutomationCommand } from "../../src/protocol/browser-automation.ts";
import type { Script } from "../world/agents/turn.ts";

const phone = { width: 390, height: 844 };

/** Opens a page in a browser tab of the desktop window, and looks at it as a phone would show it. */
export const browseAPage: Script = async (turn, { text }) => {
  const url = /(https?:\/\/|localhost|\d+\.\d+\.\d+\.\d+)\S*/.exec(text)?.[0];
  if (!url) {
    await turn.say("Tell me which page: `/browse localhost:5173`. With “close” after it I close the tab again.");
    return;
  }

  /** Fails the turn no more than any other tool: the agent goes on without a result. */
  async function drive(command: BrowserAutomationCommand): Promise<Record<string, unknown> | undefined> {
    const detail = { type: "unknown" as const, input: command.args, output: null as unknown };
    const { error, detail: done } = await turn.call(`mcp__ruvak__browser_${command.command}`, detail, async () => ({
      detail: { ...detail, output: await turn.useBrowser(command) },
    }));
    return error ? undefined : (done.output as Record<string, unknown>);
  }

  const opened = await drive({ command: "new_tab", args: { url } });
  const browserId = opened?.["browserId"];
  if (typeof browserId !== "string") {
    await turn.say(
      "I can't open a browser tab. It takes a desktop window that is connected to this host, and browser tools that are switched on in the host's settings.",
    );
    return;
  }
  await drive({ command: "list_tabs", args: {} });
  await drive({ command: "resize", args: { browserId, ...phone } });
  const seen = await drive({ command: "snapshot", args: { browserId } });
  const said = typeof seen?.["snapshot"] === "string" ? seen["snapshot"] : "nothing";
  await turn.say(`This is what the page says on a phone:\n\n\`\`\`yaml\n${said}\n\`\`\``);
  if (/\bclose\b/.test(text)) await drive({ command: "close_tab", args: { browserId } });
};
