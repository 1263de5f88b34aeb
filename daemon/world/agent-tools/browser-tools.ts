import { basename } from "node:path";
import { z } from "zod";
import {
  BrowserAutomationCommandSchema,
  type BrowserAutomationCommandName,
} from "../../../src/protocol/browser-automation.ts";
import { findInside } from "../files/inside.ts";
import { readRealFile } from "../files/real-file.ts";

/** In bytes, of all files that are put into a page at once. */
const mostUploaded = 16 * 1024 * 1024;

const browserId = z.string().describe("The tab, as browser_new_tab and browser_list_tabs name it");
const element = {
  ref: z.string().optional().describe("The element, as browser_snapshot names it"),
  selector: z.string().optional().describe("Or a CSS selector that finds it"),
};
const place = z.object(element);

interface BrowserTool {
  description: string;
  input: z.ZodRawShape;
}

const tool = (description: string, input: z.ZodRawShape = {}): BrowserTool => ({ description, input });
const inTab = (description: string, input: z.ZodRawShape = {}) => tool(description, { browserId, ...input });

/** What agents can do with the browser tabs of their workspace. */
export const browserTools: Record<BrowserAutomationCommandName, BrowserTool> = {
  new_tab: tool("Open a browser tab in this workspace", { url: z.string().optional() }),
  list_tabs: tool("List the browser tabs of this workspace"),
  close_tab: inTab("Close a tab"),
  resize: inTab("Show the page in this size, such as a phone's", { width: z.number(), height: z.number() }),
  navigate: inTab("Go to another page", { url: z.string() }),
  back: inTab("Go back to the page before"),
  forward: inTab("Go forward again"),
  reload: inTab("Load the page anew"),
  snapshot: inTab("Read the page as text, with a reference for each element"),
  screenshot: inTab("Take a picture of the page"),
  click: inTab("Click an element", element),
  hover: inTab("Put the pointer on an element", element),
  drag: inTab("Drag one element onto another", { from: place, to: place }),
  fill: inTab("Replace what a field holds", { ...element, value: z.string() }),
  type: inTab("Type into a field, key by key", { ...element, text: z.string() }),
  keypress: inTab("Press a key, such as Enter or Control+A", { ...element, key: z.string() }),
  select: inTab("Choose an option of a list", { ...element, value: z.string() }),
  scroll: inTab("Scroll the page by so many pixels", { x: z.number().optional(), y: z.number().optional() }),
  upload: inTab("Put files of the workspace into a file field", { ...element, filePaths: z.array(z.string()) }),
  wait: inTab("Wait until a text is there", { text: z.string() }),
  logs: inTab("Read what the page has written to its console"),
  evaluate: inTab("Run JavaScript in the page, and get its value", { expression: z.string() }),
};

/** The command for a call. Throws for one that does not say what it has to. */
export async function buildBrowserCommand(command: BrowserAutomationCommandName, given: unknown, folder: string) {
  const args = z.object(browserTools[command].input).parse(given ?? {});
  if (command !== "upload") return BrowserAutomationCommandSchema.parse({ command, args });
  const { filePaths, ...where } = args;
  const files = await readFiles(z.array(z.string()).parse(filePaths), folder);
  return BrowserAutomationCommandSchema.parse({ command, args: { ...where, files } });
}

/** With their content: the window with the tab is another machine's, perhaps. */
async function readFiles(paths: readonly string[], folder: string): Promise<{ name: string; data: string }[]> {
  let size = 0;
  const files: { name: string; data: string }[] = [];
  for (const path of paths) {
    const bytes = await readRealFile(await findInside(folder, path), mostUploaded - size);
    size += bytes.length;
    files.push({ name: basename(path), data: bytes.toString("base64") });
  }
  return files;
}
