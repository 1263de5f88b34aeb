/*
 * Starts a real child process that speaks JSON-RPC over its standard streams, one message a line,
 * and puts one question to it through `QuestionProgram`. The script records the parameters of
 * requests it has no ready answer for, which here are the choices of mode and model, and returns
 * that record as its answer. So the answer itself shows what was chosen and in which order. Both
 * rows expect the same choices, once through config options and once through separate modes and
 * models.
 */
import { tmpdir } from "node:os";
import { expect, onTestFinished, test } from "vitest";
import { QuestionProgram } from "./question-program.ts";

/** An agent that answers with all that was chosen for it. */
const play = (offer: object) => `
const chosen = [];
require("node:readline").createInterface(process.stdin).on("line", (line) => {
  const { id, method, params } = JSON.parse(line);
  const tell = (message) => console.log(JSON.stringify({ jsonrpc: "2.0", ...message }));
  const answers = {
    initialize: () => ({ protocolVersion: 1 }),
    "session/new": () => ({ sessionId: "1", ...${JSON.stringify(offer)} }),
    "session/prompt": () => {
      const content = { type: "text", text: JSON.stringify(chosen) };
      tell({ method: "session/update", params: { sessionId: "1", update: { sessionUpdate: "agent_message_chunk", content } } });
      return { stopReason: "end_turn" };
    },
  };
  const choose = () => {
    const { sessionId, ...choice } = params;
    chosen.push(choice);
    return { configOptions: ${JSON.stringify("configOptions" in offer ? offer.configOptions : [])} };
  };
  if (id !== undefined) tell({ id, result: (answers[method] ?? choose)() });
});`;

/**
 * The first value is the current one, so "full" and "large" stand until something else is chosen.
 */
const select = (id: string, ...values: string[]) => {
  const options = values.map((value) => ({ value, name: value }));
  return { id, name: id, category: id, type: "select", currentValue: values[0], options };
};

test.each([
  {
    as: "options",
    offer: { configOptions: [select("mode", "full", "read-only"), select("model", "large", "small")] },
    chosen: [
      { configId: "mode", value: "read-only" },
      { configId: "model", value: "small" },
    ],
  },
  {
    as: "older programs have them",
    offer: {
      modes: { currentModeId: "full", availableModes: ["full", "read-only"].map((id) => ({ id, name: id })) },
      models: { currentModelId: "large", availableModels: ["large", "small"].map((id) => ({ modelId: id, name: id })) },
    },
    chosen: [{ modeId: "read-only" }, { modelId: "small" }],
  },
])("a question is asked where its agent may do least, and of the small model: $as", async ({ offer, chosen }) => {
  // No row offers "none", so the search goes on to "read-only". The empty choice below names no
  // model, which leaves it to "small", as that is among those offered.
  const way = { modes: ["none", "read-only"], findSmallModel: async () => "small" };
  const program = new QuestionProgram({ command: [process.execPath, "-e", play(offer)], env: {} }, way, tmpdir());
  onTestFinished(() => program.end());
  const answer = await program.ask("What?", {}, new AbortController().signal);
  expect(JSON.parse(answer)).toEqual(chosen);
});
