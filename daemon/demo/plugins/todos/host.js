import { execFile } from "node:child_process";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { promisify } from "node:util";
import { defaultWords, describePlace, findNotes, noteSource, showNotes, wordSettings } from "./shared.js";

const execute = promisify(execFile);
const mostNotes = 500;

export default function setUp(host) {
  const settings = host.settings(wordSettings, defaultWords);

  async function findIn(directory) {
    const { words } = await settings.read();
    const options = ["--no-index", "--exclude-standard", "-n", "-z", "-I", "-w", "-F"];
    const wanted = words.flatMap((word) => ["-e", word]);
    const found = await execute("git", ["grep", ...options, ...wanted, "--", ".", ":!*node_modules/*"], {
      cwd: directory,
      maxBuffer: 16 * 1024 * 1024,
    }).catch((error) => {
      if (error.code === 1) return { stdout: "" }; // Nothing was found.
      throw error;
    });
    return found.stdout
      .split("\n")
      .slice(0, mostNotes)
      .flatMap((match) => {
        const [file, line, text] = match.split("\0");
        return text === undefined ? [] : [{ file, line: Number(line), text: cleanUp(text, words) }];
      });
  }

  async function findInWorkspace(workspaceId) {
    const workspace = (await host.listWorkspaces()).find(({ id }) => id === workspaceId);
    if (!workspace) throw new Error("This workspace is no longer there.");
    return findIn(workspace.directory);
  }

  host.handle(findNotes, async ({ workspaceId }) => ({ notes: await findInWorkspace(workspaceId) }));

  host.handle(showNotes, async ({ workspaceId, agentId }) => {
    const notes = await findInWorkspace(workspaceId);
    await host.appendTimelineItem(agentId, { kind: "notes", version: 1, data: { notes } });
    return { count: notes.length };
  });

  host.handle(noteSource.search, async ({ query }) => {
    const workspaces = await host.listWorkspaces();
    const found = await Promise.all(
      workspaces.map(async ({ name, directory }) => {
        const notes = await findIn(directory).catch(() => []); // Its folder may be gone.
        return notes.map((note) => toItem(note, name, directory));
      }),
    );
    const wanted = query.toLowerCase();
    const items = joinCopies(found.flat()).filter(({ title, subtitle }) =>
      `${title} ${subtitle}`.toLowerCase().includes(wanted),
    );
    return { items: items.slice(0, 100) };
  });
}

/** What a person would read of the line. */
function cleanUp(line, words) {
  const start = Math.min(...words.map((word) => line.indexOf(word)).filter((index) => index >= 0));
  return line
    .slice(start)
    .replace(/\s*(\*\/|-->)\s*$/, "")
    .slice(0, 300);
}

/** Workspaces of one project have many notes in common. */
function joinCopies(items) {
  const known = new Map();
  for (const item of items) {
    const same = known.get(item.text);
    known.set(item.text, same ? { ...same, subtitle: `${same.subtitle}, ${item.subtitle}` } : item);
  }
  return [...known.values()];
}

function toItem(note, workspace, directory) {
  const place = describePlace(note);
  return {
    id: `${directory}/${place}`,
    identifier: place,
    title: note.text,
    subtitle: workspace,
    url: pathToFileURL(join(directory, note.file)).href,
    text: `${place}\n${note.text}`,
    resourceType: "note",
  };
}
