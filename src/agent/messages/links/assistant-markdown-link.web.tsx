/*
 * Draws a link in the browser as a real anchor whose own navigation is switched off, so that a
 * press goes through the file link hook instead. Hovering underlines the text, tells the hook, and
 * shows the path in a tooltip when the link has a target. Marks on the elements tell the copying
 * code what was code and what was no link in the source.
 */
import { useState, type CSSProperties, type MouseEvent, type ReactNode } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MARKDOWN_COPY_UNWRAP_ATTRIBUTE, markdownCopyDataSet } from "@/rich-text/markdown/markdown-copy";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { BORDER_RADIUS } from "@/ui/theme/scales";
import { useAssistantFileLinkResolverContext } from "./file-link-resolver";
import type { AssistantMarkdownLinkProps } from "./link-props";
import { formatFileLinkTooltipPath } from "./resolve-file-link";
import { useFileLink } from "./use-file-link";

/**
 * Both sets of marks go on the same element; where they share a name, the one for copying wins.
 */
const codeDataSet = { ...CODE_SURFACE_DATASET, ...markdownCopyDataSet.code };
/**
 * The anchor takes its color from around it and drops the browser's underline, so the look comes
 * from the text inside.
 */
const anchorStyle: CSSProperties = { borderRadius: BORDER_RADIUS.base, color: "inherit", textDecoration: "none" };
/** What was no link in the source is none when it is copied. */
const unwrap = { [MARKDOWN_COPY_UNWRAP_ATTRIBUTE]: "true" };

/**
 * Keeps the browser from following the link, which would change the page's address or open a tab though the link may
 * mean a file on the host. `onPress` opens it instead.
 */
function preventAnchorNavigation(event: MouseEvent) {
  // Only the browser's default is stopped, not the event, so the click handlers on the same anchor
  // still run.
  event.preventDefault();
}

export function AssistantMarkdownLink({ source, style, monoSurface, children }: AssistantMarkdownLinkProps) {
  const { target, onHoverIn, onPress } = useFileLink(source);
  const { workspaceRoot } = useAssistantFileLinkResolverContext();
  const [isHovered, setHovered] = useState(false);
  // Inline code and bare addresses found in the text became links only when drawn, so they are
  // marked to be copied without one.
  const isWritten = source.sourceType === "inline-code" || source.markup === "linkify";
  // Without a target the path is undefined and the tooltip has no text. A middle click is button 1
  // and opens the link like a plain click; other extra buttons open nothing.
  return (
    <FileLinkHoverTooltip filePath={target && formatFileLinkTooltipPath({ target, workspaceRoot })}>
      {/* The address is for copying, and for the browser's own menu. */}
      <a
        href={source.href}
        title={source.title}
        onClickCapture={preventAnchorNavigation}
        onAuxClickCapture={preventAnchorNavigation}
        onClick={onPress}
        onAuxClick={({ button }) => button === 1 && onPress()}
        onMouseEnter={() => {
          setHovered(true);
          onHoverIn();
        }}
        onMouseLeave={() => setHovered(false)}
        style={anchorStyle}
        {...(isWritten && unwrap)}
      >
        <Text dataSet={monoSurface ? codeDataSet : undefined} style={[style, isHovered && styles.hovered]}>
          {children}
        </Text>
      </a>
    </FileLinkHoverTooltip>
  );
}

/**
 * The tooltip wraps the link even while there is no path. If the wrapper came and went with the
 * path, React would mount the link anew and its hover state would be lost.
 */
function FileLinkHoverTooltip({ filePath, children }: { filePath: string | undefined; children: ReactNode }) {
  return (
    <Tooltip delayDuration={400}>
      <TooltipTrigger asChild>
        <Text>{children}</Text>
      </TooltipTrigger>
      <TooltipContent side="top" align="start" maxWidth={520}>
        {filePath && <Text style={styles.path}>{filePath}</Text>}
      </TooltipContent>
    </Tooltip>
  );
}

/**
 * The path in the tooltip cannot be selected, so it stays out of a text selection.
 */
const styles = StyleSheet.create(({ colors, text }) => ({
  hovered: { textDecorationLine: "underline" },
  path: { color: colors.foreground, ...text.caption, userSelect: "none" },
}));
