import { expect, test } from "vitest";
import type { AgentRecord } from "../agents/agent-record.ts";
import { Briefing } from "./briefing.ts";

test("what went along with a message that the agent has dropped for a later one is told again", () => {
  const agent = {
    briefing: "",
    noteBriefing(text: string) {
      this.briefing = text;
    },
  };
  const briefing = new Briefing(agent as unknown as AgentRecord, () => "Be brief.");
  const [first, second, third] = [{ text: "1" }, { text: "2" }, { text: "3" }];
  expect([briefing.tellNews(first), briefing.tellNews(second)]).toEqual(["Be brief.", ""]);
  briefing.takeBack(first);
  expect(briefing.tellNews(third)).toBe("Be brief.");
  briefing.takeBack(second);
  expect(briefing.tellNews(first)).toBe("");
});
