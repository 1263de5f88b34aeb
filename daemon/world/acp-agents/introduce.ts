import {
  PROTOCOL_VERSION,
  type ClientCapabilities,
  type ClientConnection,
  type InitializeResponse,
} from "@agentclientprotocol/sdk";
import { readHabits } from "./program-habits.ts";

/** For an agent that is to work with its own tools alone. */
export const capabilitiesWithoutTools: ClientCapabilities = {
  auth: { terminal: true },
  session: { configOptions: { boolean: {} } },
  elicitation: { form: {} },
};
const capabilities: ClientCapabilities = {
  ...capabilitiesWithoutTools,
  fs: { readTextFile: true, writeTextFile: true },
  terminal: true,
};

/** Tells a newly started program which client this is, and hears what the program can do. */
export async function introduce(
  connection: ClientConnection,
  offered: ClientCapabilities = capabilities,
): Promise<InitializeResponse> {
  const facts = await initialize(connection, offered);
  if (facts.protocolVersion !== PROTOCOL_VERSION) {
    throw new Error(`It speaks version ${facts.protocolVersion} of the protocol, and this host version 1.`);
  }
  // Before this program creates a file, it tries to read it through the client, and does not understand the answer that
  // there is none. So it is offered only writing: it can read files by itself.
  if (readHabits(facts).isGemini && offered.fs)
    return initialize(connection, { ...offered, fs: { writeTextFile: true } });
  return facts;
}

function initialize({ agent }: ClientConnection, clientCapabilities: ClientCapabilities): Promise<InitializeResponse> {
  const clientInfo = { name: "ruvak", title: "Ruvak", version: "1" };
  return agent.request("initialize", { protocolVersion: PROTOCOL_VERSION, clientInfo, clientCapabilities });
}
