import { z } from "zod";
import { NoteCard } from "./note-card.jsx";
import { NoteCount } from "./note-count.jsx";
import { ChooseNote, NotesPanel, NotesPopover } from "./notes.jsx";
import { findNotes, noteSchema, noteSource, showNotes } from "./shared.js";
import { describeTask } from "./use-notes.js";
import { WordSettings } from "./word-settings.jsx";

export default function setUp(plugin) {
  plugin.addWorkspacePanel({
    id: "notes",
    title: "Notes for later",
    icon: "list-todo",
    context: "workspace",
    Component: NotesPanel,
    locations: ["explorer", "workspace"],
  });
  plugin.addHeaderButton({
    title: "Notes for later",
    icon: NoteCount,
    behavior: { kind: "popover", Content: NotesPopover },
  });
  plugin.addCommandCenterItem({
    id: "notes",
    title: "Show the notes for later",
    icon: "list-todo",
    context: "workspace",
    keywords: ["todo", "fixme"],
    onSelect: ({ openPanel }) => openPanel("notes"),
  });
  plugin.addSettingsScreen({ id: "words", title: "Words to look for", icon: "text-search", Component: WordSettings });
  plugin.addAttachmentSource(noteSource);

  plugin.addSlashCommand({
    name: "todo",
    description: "Put the notes of this workspace into the conversation",
    argumentHint: "",
    context: "agent",
    onSubmit: ({ rpc, workspace, agent }) => rpc(showNotes, { workspaceId: workspace.id, agentId: agent.id }),
  });
  plugin.addTimelineRenderer({
    kind: "notes",
    version: 1,
    schema: z.object({ notes: z.array(noteSchema) }),
    Component: NoteCard,
  });

  plugin.addComposerPill({
    title: "Notes for later",
    label: "Notes",
    icon: "list-todo",
    behavior: {
      kind: "menu",
      items: [
        {
          kind: "item",
          id: "first",
          title: "Hand over the first note",
          icon: "corner-down-left",
          behavior: { kind: "action", onSelect: handOverFirst },
        },
        {
          kind: "item",
          id: "choose",
          title: "Choose a note",
          icon: "list",
          behavior: { kind: "popover", Content: ChooseNote },
        },
        { kind: "separator", id: "end" },
        {
          kind: "item",
          id: "panel",
          title: "Show all notes",
          icon: "panel-right",
          behavior: { kind: "action", onSelect: ({ openPanel }) => openPanel("notes", { location: "explorer" }) },
        },
      ],
    },
  });

  return () => {};
}

async function handOverFirst({ rpc, ruvak, workspace, agent }) {
  const { notes } = await rpc(findNotes, { workspaceId: workspace.id });
  if (notes.length === 0) throw new Error("There are no notes in this workspace.");
  await ruvak.agents.ref(agent.id).send(describeTask(notes[0]));
}
