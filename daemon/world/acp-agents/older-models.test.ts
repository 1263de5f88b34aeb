import type { AnyMessage } from "@agentclientprotocol/sdk";
import { expect, test } from "vitest";
import { describeChoice, describeOffer, learnThinking } from "./describe-options.ts";
import { keepModels, readModels } from "./older-models.ts";

const models = { availableModels: [{ modelId: "a", name: "A" }], currentModelId: "a" };

test("models that an agent tells of apart are kept where the library reads on, and can be chosen", async () => {
  const said = new ReadableStream<AnyMessage>({
    start(agent) {
      agent.enqueue({ jsonrpc: "2.0", id: 1, result: { sessionId: "s", models } });
      agent.close();
    },
  });
  const { readable } = keepModels({ readable: said, writable: new WritableStream() });
  const [answer] = await Array.fromAsync(readable as AsyncIterable<{ result: Parameters<typeof readModels>[0] }>);
  const options = { models: readModels(answer!.result) };
  expect(describeChoice(options).model).toBe("a");
  expect(describeOffer(options, { models: [] }).models).toMatchObject([{ id: "a", label: "A", isDefault: true }]);
});

test("a model without ways to think loses those that it was taken to have", () => {
  const known = ["a", "b"].map((id) => ({ id, label: id, thinkingOptions: [{ id: "low", label: "Low" }] }));
  const [chosen, other] = learnThinking(known, { models: readModels({ _meta: { models } }) });
  expect(chosen).toEqual({ id: "a", label: "a" });
  expect(other).toBe(known[1]);
});
