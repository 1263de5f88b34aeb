import { PROTOCOL_VERSION, type ClientConnection, type InitializeResponse } from "@agentclientprotocol/sdk";

/** Tells a newly started program which client this is, and hears what the program can do. */
export async function introduce({ agent }: ClientConnection): Promise<InitializeResponse> {
  const facts = await agent.request("initialize", {
    protocolVersion: PROTOCOL_VERSION,
    clientInfo: { name: "ruvak", title: "Ruvak", version: "1" },
    clientCapabilities: {
      fs: { readTextFile: true, writeTextFile: true },
      terminal: true,
      auth: { terminal: true },
      session: { configOptions: { boolean: {} } },
    },
  });
  if (facts.protocolVersion !== PROTOCOL_VERSION) {
    throw new Error(`It speaks version ${facts.protocolVersion} of the protocol, and this host version 1.`);
  }
  return facts;
}
