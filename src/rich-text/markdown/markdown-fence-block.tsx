/*
 * Draws a fenced block as a diagram where its language is mermaid, and as highlighted code
 * otherwise.
 */
import { getMarkdownFenceLanguage } from "../code/fence-language";
import { HighlightedCodeBlock } from "../code/highlighted-code-block";
import { MermaidFence, type MermaidFenceProps } from "../diagrams/mermaid-fence";

interface Props extends MermaidFenceProps {
  /** What follows the opening fence; its first word names the language. */
  info?: string;
}

export function MarkdownFenceBlock({ info, phase, ...block }: Props) {
  const language = getMarkdownFenceLanguage(info);
  if (language === "mermaid") return <MermaidFence {...block} phase={phase} />;
  // The phase was taken out of the block's props, so only the diagram gets it.
  return <HighlightedCodeBlock {...block} language={language} />;
}
