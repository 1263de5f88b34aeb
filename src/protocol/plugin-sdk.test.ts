/*
 * Exercises the definition helpers and schemas of the plugin SDK together with the RPC caller. A
 * definition goes through `callPluginRpc` with a fake invoker that records what reaches it and
 * returns a fixed answer, so parsing can be seen on both sides of the call. The remaining tests
 * run the settings and attachment schemas directly.
 */
import { expect, test } from "vitest";
import { z } from "zod";
import { callPluginRpc } from "./plugin-rpc.ts";
import {
  defineRpc,
  defineSettings,
  PluginAttachmentSearchPayloadSchema,
  settingsRpc,
  type PluginSettingsDefinition,
} from "./plugin-sdk.ts";

const settings: PluginSettingsDefinition = { id: "theme", scope: "host", version: 1, schema: z.unknown() };

test.each([
  [{ id: "2fa" }, "Invalid settings ID"],
  [{ id: "my.plugin", scope: "workspace" }, "Invalid settings ID"],
  [{ id: "" }, "Invalid settings ID"],
  [{ scope: "workspace", version: 0 }, "Only host-scoped settings are supported"],
  [{ version: 0 }, "Invalid settings version"],
  [{ version: 2 ** 53 }, "Invalid settings version"],
])("settings %o: %s", (changed, error) => {
  // Each row overrides a valid definition, so the ID with "_" and "-" must pass first. The
  // "my.plugin" row also has a wrong scope, which pins that the ID is checked before the scope.
  const definition = { ...settings, id: "my-plugin_2" };
  expect(defineSettings(definition)).toBe(definition);
  expect(() => defineSettings({ ...definition, ...changed } as PluginSettingsDefinition)).toThrow(error);
});

test("a call carries what its definition says, and nothing else comes back", async () => {
  const calls: unknown[] = [];
  const invoke = (answer: unknown) => async (method: string, input: unknown) => {
    calls.push([method, input]);
    return answer;
  };
  const { write } = settingsRpc("theme");
  const saved = { status: "saved", revision: "2", values: null };
  expect(await callPluginRpc(write, invoke({ ...saved, more: 1 }), { revision: "1", values: [1] })).toEqual(saved);
  expect(calls).toEqual([["settings.theme.write", { revision: "1", values: [1] }]]);

  const count = defineRpc({ name: "count", input: z.string().transform(Number), output: z.int() });
  expect(await callPluginRpc(count, invoke(3), "2")).toBe(3);
  // The input is parsed before it is sent: "2" goes in and the number 2 reaches the invoker.
  expect(calls.at(-1)).toEqual(["count", 2]);
  await expect(callPluginRpc(count, invoke("many"), "2")).rejects.toThrow(z.ZodError);
});

const readValues = (values: unknown) =>
  settingsRpc("theme").write.input.safeParse({ revision: "1", values }).data?.values;

test("settings may leave a value open, and hold nothing else that JSON can't say", () => {
  // `toStrictEqual` matters here, since `toEqual` would accept a leftover property whose value is
  // undefined.
  expect(readValues({ size: 1, name: undefined, rows: [{ title: undefined }] })).toStrictEqual({ size: 1, rows: [{}] });
  // Only properties may be undefined. An array element can't be dropped without shifting the
  // others, so it is refused.
  for (const value of [undefined, new Date(), () => 1, [undefined]])
    expect(readValues({ value: [value] })).toBeUndefined();
});

test("an item needs a real address, and loses what nobody knows", () => {
  const item = { id: "1", identifier: "#1", title: "One", url: "https://a.example", text: "", resourceType: "note" };
  const parse = (changed: object) =>
    PluginAttachmentSearchPayloadSchema.safeParse({ items: [{ ...item, ...changed }] });
  expect(parse({ more: 1 }).data).toEqual({ items: [item] });
  expect(parse({ url: "one" }).success).toBe(false);
});
