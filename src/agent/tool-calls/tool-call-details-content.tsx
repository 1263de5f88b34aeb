import type { ReactElement } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { CodeScroll } from "@/rich-text/code/code-scroll";
import {
  CodeSection,
  EditDetailSection,
  FileSection,
  PlainTextSection,
  ShellDetailSection,
  SubAgentDetailSection,
  TitledCodeSection,
} from "./detail-sections";
import { isMeaningfulValue } from "./meaningful-detail";
import { buildRuvakToolDetailSections } from "./own-tool-detail-sections";
import { RuvakDetailSection } from "./own-tool-detail-section";
import { stripLeadingLineBreaks } from "./line-breaks";
import { formatJson } from "./tool-call-display-model";

export interface ToolCallDetailsContentProps {
  /** By it the daemon's own tools are recognised; without it their raw input and output are shown. */
  toolName?: string;
  detail?: ToolCallDetail;
  /** Stands above what is known. */
  subject?: string;
  errorText?: string;
  /** Higher content scrolls. */
  maxHeight?: number;
  /** All is shown at its full height, in a container that scrolls. */
  fillAvailableHeight?: boolean;
  /** The call runs and has yet to say what it does. */
  showLoadingSkeleton?: boolean;
  /** More of the text may come at any moment: it is uncovered as it does. */
  isGrowing?: boolean;
}

/** All that is known of one tool call, edge to edge. */
export function ToolCallDetailsContent({
  toolName,
  detail,
  subject,
  errorText,
  maxHeight = 300,
  fillAvailableHeight = false,
  showLoadingSkeleton = false,
  isGrowing = false,
}: ToolCallDetailsContentProps) {
  const { t } = useTranslation();
  const limit = fillAvailableHeight ? undefined : maxHeight;
  const sections = detail ? buildDetailSections(toolName, detail, limit, isGrowing) : [];
  if (subject) sections.unshift(<CodeSection key="subject" text={subject} maxHeight={limit} />);
  if (errorText)
    sections.push(
      <TitledCodeSection key="error" isError title="toolCallDetails.error" text={errorText} maxHeight={limit} />,
    );
  if (sections.length > 0)
    return sections.map((section, index) => (
      <View key={section.key} style={index > 0 && styles.next}>
        {section}
      </View>
    ));
  return showLoadingSkeleton ? <LoadingSkeleton /> : <Text style={styles.empty}>{t("toolCallDetails.empty")}</Text>;
}

function buildDetailSections(
  toolName: string | undefined,
  detail: ToolCallDetail,
  maxHeight: number | undefined,
  isGrowing: boolean,
): ReactElement[] {
  const code = (key: string, text: string | undefined) =>
    text ? [<CodeSection key={key} text={text} maxHeight={maxHeight} />] : [];
  switch (detail.type) {
    case "shell":
      return [<ShellDetailSection key="shell" {...detail} maxHeight={maxHeight} />];
    case "worktree_setup": {
      const { log, branchName, worktreePath } = detail;
      return code("log", stripLeadingLineBreaks(log) || `Preparing worktree ${branchName} at ${worktreePath}`);
    }
    case "sub_agent":
      return [<SubAgentDetailSection key="log" {...detail} maxHeight={maxHeight} />];
    case "edit":
      return [<EditDetailSection key="diff" {...detail} maxHeight={maxHeight} />];
    case "write":
      return [<FileSection key="file" {...detail} maxHeight={maxHeight} />];
    case "read":
      return detail.content
        ? [<FileSection key="file" {...detail} startLine={detail.offset ?? 1} maxHeight={maxHeight} />]
        : [];
    case "search":
      return [
        ...code("content", detail.content),
        ...code("files", detail.filePaths?.join("\n")),
        ...code("web", detail.webResults?.map(({ title, url }) => `${title}\n${url}`).join("\n\n")),
        ...code("annotations", detail.annotations?.join("\n\n")),
      ];
    case "fetch":
      return code("result", [detail.url, detail.result].filter(Boolean).join("\n\n"));
    case "plain_text":
      return detail.text ? [<PlainTextSection key="text" text={detail.text} maxHeight={maxHeight} />] : [];
    case "plan":
      return [];
    case "unknown":
      return buildUnknownSections(toolName, detail, maxHeight, isGrowing);
  }
}

function buildUnknownSections(
  toolName: string | undefined,
  { input, output }: Extract<ToolCallDetail, { type: "unknown" }>,
  maxHeight: number | undefined,
  isGrowing: boolean,
): ReactElement[] {
  const own = toolName === undefined ? null : buildRuvakToolDetailSections(toolName, input, output);
  if (own)
    return own.map((section) => (
      <CodeScroll key={section.title} wraps maxHeight={maxHeight}>
        <RuvakDetailSection section={section} />
      </CodeScroll>
    ));
  if (typeof input === "string" && output === null && isMeaningfulValue(input))
    return [<PlainTextSection key="input" text={input} isGrowing={isGrowing} maxHeight={maxHeight} />];
  const groups = [
    ["toolCallDetails.input", input],
    ["toolCallDetails.output", output],
  ] as const;
  return groups
    .filter(([, value]) => isMeaningfulValue(value))
    .map(([title, value]) => (
      <TitledCodeSection
        key={title}
        title={title}
        text={typeof value === "string" ? value : formatJson(value)}
        maxHeight={maxHeight}
      />
    ));
}

function LoadingSkeleton() {
  return (
    <View style={styles.skeleton}>
      {(["100%", "72%", "48%"] as const).map((width) => (
        <View key={width} style={[styles.bar, { width }]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  next: { borderTopWidth: 1, borderTopColor: colors.border },
  empty: { padding: spacing[3], ...text.body, fontStyle: "italic", color: colors.foregroundMuted },
  skeleton: { padding: spacing[3], gap: spacing[2] },
  bar: { height: 12, borderRadius: borderRadius.full, backgroundColor: colors.surface3 },
}));
