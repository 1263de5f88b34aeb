import { HighlightedCodeBlock, type CodeBlockProps } from "../code/highlighted-code-block";

export type TextPhase = "streaming" | "complete";

export interface MermaidFenceProps extends Omit<CodeBlockProps, "language"> {
  phase: TextPhase;
}

export function MermaidFence({ phase: _, ...block }: MermaidFenceProps) {
  return <HighlightedCodeBlock {...block} language="mermaid" />;
}
