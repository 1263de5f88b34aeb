import type { ComposerAttachment } from "@/session/composer-attachment";

/** What a message input hands over to be sent, or to wait for its agent. */
export interface MessageSubmission {
  /** Without white space around it. */
  text: string;
  attachments: readonly ComposerAttachment[];
  cwd: string;
}

/** What becomes of a message for an agent that is at work. */
export type SendBehavior = "interrupt" | "steer" | "queue";
