import type { AvailableCommandsUpdate } from "@agentclientprotocol/sdk";
import type { AgentCommand } from "../../../src/protocol/provider-messages.ts";

/** What can be typed after a slash. */
export function describeCommands({ availableCommands }: AvailableCommandsUpdate): AgentCommand[] {
  return availableCommands.map(({ name, description, input }) => ({
    name,
    description,
    argumentHint: input?.hint ?? "",
    kind: "command",
  }));
}
