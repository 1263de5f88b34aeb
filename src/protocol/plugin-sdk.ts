// What both sides of a plugin get when they import "@ravaviva/plugin": exactly what is exported here.

import { z } from "zod";
import type { PluginRpc } from "./plugin-rpc.ts";
import {
  SettingsReadResultSchema,
  SettingsResetInputSchema,
  SettingsWriteInputSchema,
  SettingsWriteResultSchema,
} from "./plugin-settings.ts";

export function defineRpc<Input extends z.ZodType, Output extends z.ZodType>(
  definition: PluginRpc<Input, Output>,
): PluginRpc<Input, Output> {
  return definition;
}

/** Settings of a plugin that lie on its host. */
export interface PluginSettingsDefinition<Schema extends z.ZodType = z.ZodType> {
  id: string;
  scope: "host";
  version: number;
  schema: Schema;
}

/** Gives back the same definition. Throws when it is none. */
export function defineSettings<Schema extends z.ZodType>(
  definition: PluginSettingsDefinition<Schema>,
): PluginSettingsDefinition<Schema> {
  const { id, scope, version } = definition;
  if (!/^[a-z][a-z0-9_-]*$/.test(id)) throw new Error("Invalid settings ID");
  // Plugins are plain JavaScript: their types promise nothing.
  if ((scope as string) !== "host") throw new Error("Only host-scoped settings are supported");
  if (!Number.isSafeInteger(version) || version < 1) throw new Error("Invalid settings version");
  return definition;
}

/** The methods by which the app reads and changes the settings with this id. */
export function settingsRpc(id: string) {
  const output = SettingsWriteResultSchema;
  return {
    read: defineRpc({ name: `settings.${id}.read`, input: z.object({}), output: SettingsReadResultSchema }),
    write: defineRpc({ name: `settings.${id}.write`, input: SettingsWriteInputSchema, output }),
    reset: defineRpc({ name: `settings.${id}.reset`, input: SettingsResetInputSchema, output }),
  };
}

/** Something outside that a person can attach to a message. */
export const PluginAttachmentItemSchema = z.object({
  id: z.string(),
  /** Short, and in front of the title when the item is sent. */
  identifier: z.string(),
  title: z.string(),
  subtitle: z.string().optional(),
  url: z.url(),
  /** What the agent gets to read. */
  text: z.string(),
  resourceType: z.string(),
});

export const PluginAttachmentSearchPayloadSchema = z.object({ items: z.array(PluginAttachmentItemSchema) });

/** Where such items are searched for. */
export interface PluginAttachmentSource {
  id: string;
  title: string;
  icon: string;
  pickerTitle: string;
  searchPlaceholder: string;
  search: PluginRpc<z.ZodType<{ query: string }, { query: string }>, typeof PluginAttachmentSearchPayloadSchema>;
}

/** For the author's sake alone: the app checks the source when the plugin registers it. */
export function defineAttachmentSource(source: PluginAttachmentSource): PluginAttachmentSource {
  return source;
}
