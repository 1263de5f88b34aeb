import type { AgentSessionConfig } from "../../../src/protocol/agent-session-config.ts";
import { isCalled, type AgentProgram } from "./agent-program.ts";

/** What the protocol has no words for, so that only some programs can be told. */
export interface OwnOptions extends Pick<AgentSessionConfig, "providerOptions" | "toolPolicy"> {
  disallowedTools?: readonly string[] | undefined;
}

/** Going by the program's name. It says for sure only when it runs. */
export const mayTakeOptions = (program: AgentProgram): boolean => isCalled(program, "claude");

/** Why an agent can't be made or started whose program takes none of these. Nothing when it needs none. */
export function refuseOptions({ providerOptions, toolPolicy, disallowedTools }: OwnOptions): string | undefined {
  if (disallowedTools?.length)
    return `This provider's agents can't be kept from using ${disallowedTools.join(", ")}. Take disallowedTools out of its configuration to use them all the same.`;
  if (toolPolicy?.preapproved.length)
    return "This provider's agents ask for each tool: none can be allowed beforehand.";
  if (Object.keys(providerOptions ?? {}).length > 0) return "This provider's agents take no options of their own.";
  return undefined;
}
