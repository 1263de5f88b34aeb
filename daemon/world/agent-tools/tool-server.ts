import { once } from "node:events";
import { createServer, type IncomingMessage, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { z } from "zod";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { newId } from "../../../src/base/random.ts";
import {
  BROWSER_AUTOMATION_COMMAND_NAMES,
  type BrowserAutomationCommand,
} from "../../../src/protocol/browser-automation.ts";
import { agentTools, type AgentToolName, type UseAgents } from "./agent-tools.ts";
import { browserTools, buildBrowserCommand } from "./browser-tools.ts";

/** In bytes, of one request. */
const longestRequest = 1024 * 1024;
const newestVersion = "2025-06-18";
const prefix = "browser_";

/** Who uses the tools. */
export interface ToolUser {
  /** The folder of its workspace. */
  folder: string;
  /** By their names, as agents know them. */
  disabledTools?: readonly string[];
  /** Not there where its host keeps agents from the browser tabs. */
  useBrowser?: ((command: BrowserAutomationCommand) => Promise<Record<string, unknown>>) | undefined;
  /** Not there for an agent that works for another one itself. */
  useAgents?: UseAgents | undefined;
}

const RequestSchema = z.object({
  id: z.union([z.string(), z.number()]).optional(),
  method: z.string(),
  params: z.looseObject({}).optional(),
});
const CallSchema = z.object({ name: z.string(), arguments: z.unknown().optional() });

function describeTool(name: string, description: string, input: z.ZodObject) {
  const { $schema: _dialect, ...inputSchema } = z.toJSONSchema(input, { io: "input" });
  return { name, description, inputSchema };
}

const forBrowser = BROWSER_AUTOMATION_COMMAND_NAMES.map((command) => {
  const { description, input } = browserTools[command];
  return describeTool(prefix + command, description, z.object(input));
});
const agentToolNames = Object.keys(agentTools) as AgentToolName[];
const forAgents = agentToolNames.map((name) =>
  describeTool(name, agentTools[name].description, agentTools[name].input),
);

const listTools = ({ useBrowser, useAgents, disabledTools }: ToolUser) =>
  [...(useAgents ? forAgents : []), ...(useBrowser ? forBrowser : [])].filter(
    ({ name }) => !disabledTools?.includes(name),
  );

/**
 * Offers the host's tools to agents that are programs, by the Model Context Protocol. Each has an address of its own,
 * which nobody else can guess; only this machine's programs reach it.
 */
export class ToolServer {
  readonly #users = new Map<string, ToolUser>();
  #server: Promise<Server> | undefined;

  /**
   * Gives the address of the tools for this agent, and what takes them away again. Whoever knows the key, which ends the
   * address, can use them.
   */
  async offer(user: ToolUser, key: string = newId()): Promise<{ url: string; end: () => void }> {
    this.#server ??= this.#start();
    const { port } = (await this.#server).address() as AddressInfo;
    this.#users.set(`/${key}`, user);
    return { url: `http://127.0.0.1:${port}/${key}`, end: () => this.#users.delete(`/${key}`) };
  }

  async close(): Promise<void> {
    const server = await this.#server;
    server?.close();
    server?.closeAllConnections();
  }

  async #start(): Promise<Server> {
    const server = createServer((request, response) => {
      void (async () => {
        const user = this.#users.get(request.url ?? "");
        if (!user) return response.writeHead(404).end();
        // Only answers are sent, so there is no stream for a GET to open.
        if (request.method !== "POST") return response.writeHead(405, { allow: "POST" }).end();
        const asked = RequestSchema.parse(JSON.parse(await readBody(request)));
        if (asked.id === undefined) return response.writeHead(202).end();
        const answer = { jsonrpc: "2.0", id: asked.id, ...(await answerRequest(asked, user)) };
        return response.writeHead(200, { "content-type": "application/json" }).end(JSON.stringify(answer));
      })().catch(() => response.writeHead(400).end());
    });
    server.listen(0, "127.0.0.1").unref();
    await once(server, "listening");
    return server;
  }
}

async function readBody(request: IncomingMessage): Promise<string> {
  const pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of request as AsyncIterable<Buffer>) {
    length += piece.length;
    if (length > longestRequest) throw new Error("The request is too long.");
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString();
}

async function answerRequest({ method, params = {} }: z.infer<typeof RequestSchema>, user: ToolUser) {
  switch (method) {
    case "initialize": {
      const protocolVersion = z.string().catch(newestVersion).parse(params["protocolVersion"]);
      const serverInfo = { name: "ruvak", version: "1" };
      return { result: { protocolVersion, capabilities: { tools: {} }, serverInfo } };
    }
    case "ping":
      return { result: {} };
    case "tools/list":
      return { result: { tools: listTools(user) } };
    case "tools/call":
      return { result: await callTool(CallSchema.parse(params), user) };
    default:
      return { error: { code: -32601, message: `There is no ${method} here.` } };
  }
}

/** A failure is told to the agent's model, which may know another way. */
async function callTool({ name, arguments: given }: z.infer<typeof CallSchema>, user: ToolUser) {
  try {
    return { content: [describeResult(await runTool(name, given, user))] };
  } catch (error) {
    const text = error instanceof z.ZodError ? z.prettifyError(error) : toErrorMessage(error);
    return { content: [{ type: "text", text }], isError: true };
  }
}

async function runTool(name: string, given: unknown, user: ToolUser): Promise<Record<string, unknown>> {
  const isOffered = listTools(user).some((tool) => tool.name === name);
  const agentTool = agentToolNames.find((each) => each === name);
  if (isOffered && agentTool && user.useAgents) return user.useAgents(agentTool, given);
  const command = BROWSER_AUTOMATION_COMMAND_NAMES.find((each) => prefix + each === name);
  if (!isOffered || !command || !user.useBrowser) throw new Error(`There is no tool "${name}".`);
  return user.useBrowser(await buildBrowserCommand(command, given, user.folder));
}

const PictureSchema = z.object({ mimeType: z.string().startsWith("image/"), data: z.string() });

function describeResult(result: Record<string, unknown>) {
  const picture = PictureSchema.safeParse(result).data;
  return picture ? { type: "image", ...picture } : { type: "text", text: JSON.stringify(result) };
}
