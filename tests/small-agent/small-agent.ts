import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { Readable, Writable } from "node:stream";
import { setImmediate as nextRound } from "node:timers/promises";
import {
  agent,
  ndJsonStream,
  RequestError,
  type AgentContext,
  type ClientCapabilities,
  type NewSessionRequest,
  type RequestPermissionRequest,
  type SessionConfigOption,
  type SessionUpdate,
} from "@agentclientprotocol/sdk";

// An agent without a model, for trying out how the daemon works with real ones.
//
// What it does is in its prompt: "mend" reads, asks, edits and runs; "wait" goes on until it is stopped; "think" does so
// without a word, the first time; "crash" breaks down; "open" and a path reads that file through the daemon; "offers"
// says which files the daemon reads and writes for it; "delegate" has another agent read one; "wonder" asks a question;
// "nap" has it begin with something by itself after its answer or a stop, as Claude does, and "doze" with that and the next
// message;
// "faint" ends what it runs for the session, which it can't use any more then; "servers" tells of the tool servers that it
// was given, and of all else that its session was given. Any other prompt has it say what it knows.
//
// Its flags are the habits of real agents:
// --login    has no session for anybody who has not logged in
// --deaf     can't be stopped
// --stubborn keeps its model
// --load     lists old sessions and plays them back
// --apart    lists those of one folder at a time
// --sulk     ends its turn when a person refuses what it asks for
// --gemini   calls itself by that agent's name
// --claude   calls itself by the name of Claude's first adapter, fills in from its environment what tool servers have, and
//            begins in the mode that its folder may have chosen
// --options  takes Claude's own options
// --late     calls itself by the name of the next one, and answers a prompt after a stop, "fail" or "limit" before it has
//            looked at it
// --forget   can't take a session up again
// --dazed    finds one only when it is asked for the second time
// --tools    uses the daemon's own tools: "hire" has another of the daemon's agents answer
// It takes a second prompt while it is at work on the first, and answers both. Otherwise with:
// --busy     refuses the second
// --absorb   takes the second as a part of the first, and never answers it by itself
// --hasty    drops the first for the second

const flags = process.argv.slice(2);
const model: SessionConfigOption & { type: "select" } = {
  type: "select",
  id: "model",
  name: "Model",
  category: "model",
  currentValue: "small",
  options: [
    { value: "small", name: "Small" },
    { value: "large", name: "Large" },
  ],
};
const names = new Map([
  ["--gemini", "gemini-cli"],
  ["--claude", "@zed-industries/claude-code-acp"],
  ["--late", "@zed-industries/claude-agent-acp"],
]);
const modes = flags.includes("--claude")
  ? { currentModeId: "acceptEdits", availableModes: ["default", "acceptEdits"].map((id) => ({ id, name: id })) }
  : { currentModeId: "ask", availableModes: [{ id: "ask", name: "Ask" }] };
const stops = new Map<string, (() => void)[]>();
let offers: ClientCapabilities["fs"];
/** What the first prompt waits for where the agent takes in the second. */
let absorb: ((text: string) => void) | undefined;
let hasThought = false;
let hasFainted = false;
let isDazed = flags.includes("--dazed");
let isLate = false;
/** The tool servers as they were given, and as they are used; and what the session was given besides. */
let servers: { given: string; used: string; more?: unknown } = { given: "[]", used: "[]" };
/** The address of the daemon's own tools. */
let tools: string | undefined;

function speakFor(client: AgentContext, sessionId: string) {
  const tell = (update: SessionUpdate) => client.notify("session/update", { sessionId, update });
  const say = (text: string) => tell({ sessionUpdate: "agent_message_chunk", content: { type: "text", text } });
  return { tell, say };
}

async function mend(client: AgentContext, sessionId: string, cwd: string): Promise<void> {
  const { tell, say } = speakFor(client, sessionId);
  const path = join(cwd, "notes.txt");
  await tell({ sessionUpdate: "agent_thought_chunk", content: { type: "text", text: "Let me look." } });
  const plan = [{ content: "Mend the notes", priority: "high", status: "in_progress" }] as const;
  await tell({ sessionUpdate: "plan", entries: [...plan] });
  const look = { toolCallId: "1", title: "Read notes.txt", kind: "read", locations: [{ path }] } as const;
  await tell({ sessionUpdate: "tool_call", ...look, locations: [{ path }], status: "in_progress" });
  const { content: oldText } = await client.request("fs/read_text_file", { sessionId, path });
  const content = [{ type: "content" as const, content: { type: "text" as const, text: oldText } }];
  await tell({ sessionUpdate: "tool_call_update", toolCallId: "1", status: "completed", content });

  const newText = oldText.replace("teh", "the");
  const diff = [{ type: "diff" as const, path, oldText, newText }];
  const edit = { toolCallId: "2", title: "Mend notes.txt?", kind: "edit" as const, content: diff };
  const question: RequestPermissionRequest = {
    sessionId,
    toolCall: edit,
    options: [
      { optionId: "yes", name: "Mend it", kind: "allow_once" },
      { optionId: "no", name: "Leave it", kind: "reject_once" },
    ],
  };
  const { outcome } = await client.request("session/request_permission", question);
  const isAllowed = outcome.outcome === "selected" && outcome.optionId === "yes";
  if (!isAllowed && flags.includes("--sulk")) return stops.get(sessionId)?.forEach((stop) => stop());
  if (!isAllowed) return say("I left it as it was.");
  await client.request("fs/write_text_file", { sessionId, path, content: newText });
  await tell({ sessionUpdate: "tool_call_update", toolCallId: "2", status: "completed" });

  const terminal = await client.createTerminal({ sessionId, command: "cat", args: ["notes.txt"] });
  const shown = [{ type: "terminal" as const, terminalId: terminal.id }];
  await tell({ sessionUpdate: "tool_call", toolCallId: "3", title: "cat", kind: "execute", content: shown });
  await terminal.waitForExit();
  await tell({ sessionUpdate: "tool_call_update", toolCallId: "3", status: "completed" });
  await terminal.release();
  await say("The notes ");
  await say("are **mended**.");
}

async function delegate(client: AgentContext, sessionId: string): Promise<void> {
  const { tell, say } = speakFor(client, sessionId);
  const rawInput = { description: "Look", prompt: "Read the notes." };
  await tell({
    sessionUpdate: "tool_call",
    toolCallId: "4",
    title: "Task",
    kind: "think",
    status: "pending",
    rawInput,
  });
  const mark = { _meta: { claudeCode: { parentToolUseId: "4" } } };
  await say("I wait ");
  await tell({ sessionUpdate: "tool_call", toolCallId: "5", title: "Read notes.txt", kind: "read", ...mark });
  await say("for it.");
  await tell({ sessionUpdate: "tool_call_update", toolCallId: "5", status: "completed", ...mark });
  // Claude's adapter has a last word on each call, without the mark.
  await tell({ sessionUpdate: "tool_call_update", toolCallId: "5", _meta: { claudeCode: { toolName: "Read" } } });
  await tell({ sessionUpdate: "tool_call_update", toolCallId: "4", status: "completed", rawOutput: "It is read." });
}

async function wakeUp(client: AgentContext, sessionId: string, isListening: boolean): Promise<void> {
  const { say } = speakFor(client, sessionId);
  const noteState = (state: string) => client.notify("_claude/sdkMessage", { message: { state } });
  await nextRound(); // Its answer goes before.
  const heard = new Promise<string>((resolve) => (absorb = isListening ? resolve : undefined));
  await noteState("running");
  const word = isListening ? await heard : "nothing";
  if (word === "think") return;
  absorb = undefined;
  await say("I woke up");
  await noteState("idle");
  await say(` and heard ${word}.`);
}

const fillIn = (text: string): string =>
  flags.includes("--claude") ? text.replaceAll(/\$\{(\w+)\}/g, (whole, name) => process.env[name] ?? whole) : text;

async function useTool(url: string, name: string, given: object): Promise<string> {
  const body = JSON.stringify({ jsonrpc: "2.0", id: 1, method: "tools/call", params: { name, arguments: given } });
  const answer = await fetch(url, { method: "POST", body });
  return (await answer.json()).result.content[0].text;
}

const places = new Map<string, string>();

function takeEquipment({ mcpServers = [], _meta: more }: Partial<NewSessionRequest>): void {
  const given = JSON.stringify(mcpServers);
  servers = { given, used: fillIn(given), more };
  tools = mcpServers.flatMap((server) => ("url" in server ? fillIn(server.url) : [])).at(-1);
}

agent({ name: "small" })
  .onRequest("initialize", ({ params: { clientCapabilities } }) => {
    offers = clientCapabilities?.fs;
    return {
      protocolVersion: 1,
      agentInfo: {
        name: flags.map((flag) => names.get(flag)).find(Boolean) ?? "small",
        version: flags.includes("--late") ? "0.23.1" : "1.0.0",
      },
      authMethods: [{ id: "key", name: "Key", type: "terminal", args: ["login"] }],
      agentCapabilities: flags.includes("--load")
        ? { loadSession: true, sessionCapabilities: { list: {} } }
        : {
            sessionCapabilities: flags.includes("--forget") ? {} : { resume: {} },
            promptCapabilities: { image: true },
            mcpCapabilities: { http: flags.includes("--tools") },
            ...((flags.includes("--options") || flags.includes("--late")) && { _meta: { claudeCode: {} } }),
          },
    };
  })
  .onRequest("session/new", ({ params }) => {
    takeEquipment(params);
    if (flags.includes("--login")) throw RequestError.authRequired();
    const sessionId = `session ${process.pid}`;
    places.set(sessionId, params.cwd);
    return { sessionId, modes, configOptions: [model] };
  })
  .onRequest("session/list", ({ params }) => {
    const cwd = (flags.includes("--apart") && params.cwd) || process.cwd();
    return { sessions: [{ sessionId: cwd === process.cwd() ? "old" : `old ${cwd}`, cwd, title: "Old notes" }] };
  })
  .onRequest("session/resume", ({ params }) => {
    if (isDazed) {
      isDazed = false;
      throw RequestError.resourceNotFound(params.sessionId);
    }
    takeEquipment(params);
    places.set(params.sessionId, params.cwd);
    return { modes, configOptions: [model] };
  })
  .onRequest("session/load", async ({ params: { sessionId, cwd }, client }) => {
    places.set(sessionId, cwd);
    const { tell, say } = speakFor(client, sessionId);
    await tell({ sessionUpdate: "user_message_chunk", content: { type: "text", text: "What was it?" } });
    await say("This was said before.");
    return { modes, configOptions: [model] };
  })
  .onRequest("session/set_config_option", ({ params }) => {
    if (flags.includes("--stubborn")) throw RequestError.invalidRequest(undefined, "I stay as I am.");
    if (typeof params.value === "string") model.currentValue = params.value;
    return { configOptions: [model] };
  })
  .onRequest("session/set_mode", ({ params }) => {
    modes.currentModeId = params.modeId;
    return {};
  })
  .onNotification("session/cancel", ({ params }) => {
    isLate = flags.includes("--late");
    if (!flags.includes("--deaf")) stops.get(params.sessionId)?.forEach((stop) => stop());
  })
  .onRequest("session/prompt", async ({ params: { sessionId, prompt }, client }) => {
    if (isLate) {
      isLate = false;
      return { stopReason: "end_turn" };
    }
    const words = prompt.map((block) => (block.type === "text" ? block.text : block.type)).join(" ");
    const text = words.replaceAll(/\s+/g, " ");
    const { tell, say } = speakFor(client, sessionId);
    const cwd = places.get(sessionId) ?? "";
    const others = stops.get(sessionId) ?? [];
    if (others.length > 0 && flags.includes("--busy")) throw RequestError.invalidRequest(undefined, "I am busy.");
    if (absorb) {
      absorb(text);
      return new Promise(() => {});
    }
    if (flags.includes("--hasty")) for (const stop of others) stop();
    const { promise: stopped, resolve: endStopped } = Promise.withResolvers<"cancelled">();
    const stop = () => endStopped("cancelled");
    stops.set(sessionId, [...others, stop]);
    const end = (stopReason: "cancelled" | "end_turn") => {
      stops.set(sessionId, stops.get(sessionId)?.filter((each) => each !== stop) ?? []);
      return { stopReason };
    };
    hasFainted ||= text.startsWith("faint");
    if (hasFainted) throw RequestError.resourceNotFound(sessionId);
    if (text === "fail" || text === "limit") {
      isLate = flags.includes("--late");
      await say("I can't.");
      // As Claude's adapters say that a command goes on in the background.
      const facts = { claudeCode: { toolResponse: { backgroundTaskId: "1" } } };
      await tell({ sessionUpdate: "tool_call_update", toolCallId: "6", status: "completed", _meta: facts });
      if (text === "fail") throw RequestError.internalError(undefined, "There is no model.");
      return { stopReason: "max_turn_requests" };
    }
    if (text.startsWith("crash")) {
      console.error("Out of ideas.");
      process.exit(3);
    }
    if (text.startsWith("think") && !hasThought) {
      hasThought = true;
      return end(await stopped);
    }
    if (/\b(nap|doze)$/.test(text)) void stopped.then(() => wakeUp(client, sessionId, text.includes("doze")));
    if (text.startsWith("wait")) {
      await say("I wait.");
      const heard = flags.includes("--absorb") ? new Promise<string>((resolve) => (absorb = resolve)) : stopped;
      const word = await Promise.race([heard, stopped]);
      absorb = undefined;
      if (word !== "cancelled") await say(`Then: ${word}`);
      return end(word === "cancelled" ? word : "end_turn");
    }
    if (text === "nap" || text === "doze") stop();
    else if (text === "delegate") await delegate(client, sessionId);
    else if (text === "wonder") {
      const requestedSchema = {
        type: "object" as const,
        properties: { name: { type: "string" as const, title: "Name" } },
      };
      const asked = { mode: "form" as const, sessionId, message: "Who are you?", requestedSchema };
      await say(JSON.stringify(await client.request("elicitation/create", asked)));
    } else if (text === "hire" && tools) {
      const helper = JSON.parse(await useTool(tools, "create_agent", { title: "Help", prompt: "Hello" }));
      await say(await useTool(tools, "wait_for_agent", { agentId: helper.agentId }));
    } else if (text === "servers") await say(JSON.stringify(servers));
    else if (text === "offers")
      await say(`reads ${offers?.readTextFile ?? false}, writes ${offers?.writeTextFile ?? false}`);
    else if (text.startsWith("open ")) {
      const path = text.slice(5);
      const answer = client.request("fs/read_text_file", { sessionId, path });
      await say(
        await answer.then(
          ({ content }) => content,
          (error: unknown) => `Refused: ${String(error)}`,
        ),
      );
    } else if (text.startsWith("mend")) {
      const work = mend(client, sessionId, cwd);
      const stopReason = await Promise.race([work.then(() => "end_turn" as const), stopped]);
      await work.catch(() => {}); // What it says after the answer would belong to the next prompt.
      return end(stopReason);
    } else {
      const secrets = Object.keys(process.env).filter((name) => name.startsWith("RUVAK_"));
      const notes = await readFile(join(cwd, "notes.txt"), "utf8").catch(() => "nothing");
      await say(`${sessionId}, ${model.currentValue}, ${secrets.length} secrets, heard ${text}, notes: ${notes}`);
    }
    return end("end_turn");
  })
  .connect(ndJsonStream(Writable.toWeb(process.stdout), Readable.toWeb(process.stdin) as ReadableStream<Uint8Array>));
