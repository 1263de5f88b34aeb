import type { Ref } from "react";

/** Sends a message, as JSON, to the page. */
export type SendToPage = (message: string) => void;

export interface DiagramPageProps {
  ref: Ref<SendToPage>;
  /** The page as text. */
  html: string;
  /** The user may scroll and scale what it shows. */
  interactive: boolean;
  onMessage: (text: string) => void;
}
