/*
 * Answers a message without a model, from what it can find out in the working folder. It first
 * describes the pictures and attachments that came along, then explains up to three files whose
 * names occur in the text, or tells what git sees as changed if there are none. The helpers return
 * pieces of Markdown, and only `answer` puts them together and says them, in one message at the
 * end.
 */
import type { AgentAttachment, AgentImage, ReviewAttachmentComment } from "../../src/protocol/agent-attachments.ts";
import type { Script, Turn } from "../world/agents/turn.ts";
import { measurePicture } from "./measure-picture.ts";
import { listFiles, read, run, search } from "./tools.ts";

const filesAtOnce = 3;

/** Takes any message seriously, as far as a script can: looks at the files that it names, and else at how things stand. */
export const answer: Script = async (turn, { text, images = [], attachments = [] }) => {
  await turn.think("Let me see what this is about.");
  const received = [...images.map(describePicture), ...(await Promise.all(attachments.map((it) => lookAt(turn, it))))];
  const thanks = received.length > 0 ? `This came with your message:\n\n${received.join("\n")}\n\n` : "";
  const files = await listFiles(turn.cwd);
  // The bare file name is enough: "turn.ts" finds `world/agents/turn.ts`. Files of the same name
  // in several folders each count towards the three.
  const named = files.filter((path) => text.includes(path.split("/").at(-1)!)).slice(0, filesAtOnce);
  const parts =
    named.length > 0 ? await Promise.all(named.map((path) => explain(turn, path))) : [await lookAround(turn)];
  await turn.say(`${thanks}${parts.join("\n\n")}`);
};

function describePicture({ data, mimeType }: AgentImage): string {
  // The data is base64, so the size to report is that of the decoded bytes.
  const bytes = Buffer.from(data, "base64");
  const size = measurePicture(bytes);
  const measure = size ? `${size.width} × ${size.height} pixels` : "a picture that I can't measure";
  return `- ${measure}, ${mimeType}, ${bytes.length} bytes`;
}

/** Files lie on this machine: the agent reads them like any other. */
async function lookAt(turn: Turn, attachment: AgentAttachment): Promise<string> {
  if (attachment.type === "review") return attachment.comments.map(repeatComment).join("\n");
  if (attachment.type === "text")
    return `- ${attachment.title ?? "A text"}, which ends with "${findEnd(attachment.text)}"`;
  if (attachment.type !== "uploaded_file") return `- ${attachment.title}`;
  const { fileName, path, size } = attachment;
  const text = await read(turn, path);
  if (text === undefined) return `- \`${fileName}\`, which I can't read`;
  const [line = ""] = text.split("\n");
  // A NUL character is taken as the sign of a binary file, whose first line would be of no use to
  // a reader.
  return text.includes("\0")
    ? `- \`${fileName}\`, ${size} bytes that are no text`
    : `- \`${fileName}\`, ${size} bytes, which begins with "${line.slice(0, 80)}"`;
}

const repeatComment = ({ filePath, side, lineNumber, body }: ReviewAttachmentComment) =>
  `- \`${filePath}:${lineNumber}\`${side === "old" ? ", as it was before" : ""}: ${body}`;

/** The last line that says something: a log may end with a fence. */
const findEnd = (text: string) => (text.split("\n").findLast((line) => /\w/.test(line)) ?? "").trim().slice(-120);

async function explain(turn: Turn, path: string): Promise<string> {
  const text = (await read(turn, path)) ?? "";
  // Counts line breaks: "a\nb\n" splits into three parts and has 2 lines. A file that can't be
  // read counts as empty, with 0.
  const lines = `\`${path}\` has ${text.split("\n").length - 1} lines`;
  const [, comment, name] = /\/\*\*\s*(.*?)\s*\*\/\s*export (?:async )?(?:function|const) (\w+)/s.exec(text) ?? [];
  if (!comment || !name) return `${lines}, and nothing in it that other files could use.`;
  // The bracket makes this find calls and not imports. Hits in the file itself are left out, as
  // its own definition is no use of it.
  const users = (await search(turn, `${name}(`)).filter((line) => !line.startsWith(path));
  const places = users.map((line) => `- \`${line.split(": ")[0]}\``).join("\n");
  // Joins a comment of several lines into one, without the asterisks, so that it stays within one
  // quote.
  const purpose = comment.replaceAll(/\s*\n\s*\*\s*/g, " ");
  return `${lines} and is there for \`${name}\`:\n\n> ${purpose}\n\n${places ? `It is used here:\n\n${places}` : "Nothing uses it yet."}`;
}

async function lookAround(turn: Turn): Promise<string> {
  const { output, exitCode } = await run(turn, "git status --short --branch");
  // `--branch` adds a line with "##" even when nothing has changed, and that is no change.
  const changes = output.split("\n").filter((line) => line && !line.startsWith("##"));
  const state =
    exitCode !== 0 || changes.length === 0
      ? "There is nothing here that waits to be committed."
      : `This is not committed yet:\n\n\`\`\`\n${changes.join("\n")}\n\`\`\``;
  return `${state}\n\nI play scripts in place of a model, so I can't do more with your message than that. Name a file and I'll tell you about it, or type \`/\` to see what I can really do.`;
}
