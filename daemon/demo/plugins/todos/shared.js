import {
  defineAttachmentSource,
  defineRpc,
  defineSettings,
  PluginAttachmentSearchPayloadSchema,
} from "@ravaviva/plugin";
import { z } from "zod";

// What both sides of the plugin know.

export const wordSettings = defineSettings({
  id: "words",
  scope: "host",
  version: 1,
  schema: z.object({ words: z.array(z.string().min(1)).min(1, "There has to be a word to look for.") }),
});
export const defaultWords = { words: ["TODO", "FIXME"] };

export const noteSchema = z.object({ file: z.string(), line: z.int(), text: z.string() });

export const findNotes = defineRpc({
  name: "notes.find",
  input: z.object({ workspaceId: z.string() }),
  output: z.object({ notes: z.array(noteSchema) }),
});

/** Puts the notes into an agent's conversation. */
export const showNotes = defineRpc({
  name: "notes.show",
  input: z.object({ workspaceId: z.string(), agentId: z.string() }),
  output: z.object({ count: z.int() }),
});

export const noteSource = defineAttachmentSource({
  id: "notes",
  title: "note for later",
  icon: "list-todo",
  pickerTitle: "Attach a note",
  searchPlaceholder: "Search the notes of all workspaces",
  search: defineRpc({
    name: "notes.search",
    input: z.object({ query: z.string() }),
    output: PluginAttachmentSearchPayloadSchema,
  }),
});

export const describePlace = ({ file, line }) => `${file}:${line}`;
