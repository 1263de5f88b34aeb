import type { ContentBlock } from "@agentclientprotocol/sdk";
import { expect, test } from "vitest";
import type { AgentRecord } from "../agents/agent-record.ts";
import { Replay } from "./replay.ts";

type Part = [text: string, messageId?: string, audience?: "assistant"];
const mark = (name: string, text: string) => `<${name}>${text}</${name}>`;
const run = (name: string, args = "") => `${mark("command-name", name)}\n  ${mark("command-args", args)}`;

test.each<[string, Part[], string[]]>([
  [
    "messages with an id stay apart",
    [
      ["First", "1"],
      ["Second", "2"],
    ],
    ["First", "Second"],
  ],
  ["messages without one are not run together", [["First"], ["Second"]], ["First\n\nSecond"]],
  [
    "what only the agent was to read is left out",
    [
      ["Look", "1"],
      ["The whole file", "1", "assistant"],
    ],
    ["Look"],
  ],
  [
    "Claude's own commands are left out, and those for its model stand as they were typed",
    [[run("/model", "default")], [mark("local-command-stdout", "Set")], [run("/review", "main <b>")], ["Hello"]],
    ["/review main <b>\n\nHello"],
  ],
])("of a conversation that is played back, %s", (_, parts, said) => {
  const told: unknown[] = [];
  const agent = { record: ({ text }: { text: string }) => void told.push(text) } as unknown as AgentRecord;
  const replay = new Replay(agent);
  for (const [text, messageId, audience] of parts) {
    const content: ContentBlock = { type: "text", text, ...(audience && { annotations: { audience: [audience] } }) };
    replay.hear({ sessionUpdate: "user_message_chunk", content, messageId });
  }
  replay.end();
  expect(told).toEqual(said);
});
