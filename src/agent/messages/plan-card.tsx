/*
 * Draws a plan written in markdown as a card that folds under its header, with the footer kept
 * outside the fold. `PlanCard` only makes a key of the outcome, so a change of outcome throws away
 * the state of `PlanCardContent` and mounts it with the default of the new one. The text goes
 * through `planParser` and is drawn with `planRules`; both are made once and shared by the cards.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getMarkdownNextSiblingType } from "@/rich-text/markdown/markdown-lists";
import { markdownNodeContainsType } from "@/rich-text/markdown/markdown-node";
import { MarkdownParagraphView } from "@/rich-text/markdown/markdown-paragraph-view";
import { createMarkdownParser } from "@/rich-text/markdown/markdown-parser";
import { MarkdownRenderer } from "@/rich-text/markdown/markdown-renderer";
import { MarkdownInheritedText, type MarkdownRules } from "@/rich-text/markdown/markdown-rules";
import { ChevronRight } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useRememberedOpen } from "../row-memory";

/**
 * Makes the rule for one kind of code block, with the style of the same name. One newline at the
 * end is dropped, so that "const a = 1;\n" leaves no empty line below the code.
 */
const plainCode =
  (type: "fence" | "code_block"): MarkdownRules[typeof type] =>
  ({ key, content }, _children, _ancestors, styles, inherited) => (
    <MarkdownInheritedText key={key} inheritedStyles={inherited} textStyle={styles[type]}>
      {content.replace(/\n$/, "")}
    </MarkdownInheritedText>
  );

/** A plan is read in one go: its code has no colours and nothing to press, and its steps stand close together. */
const planRules: MarkdownRules = {
  fence: plainCode("fence"),
  code_block: plainCode("code_block"),
  // Where no sibling follows, the second style overrides the first and takes the bottom margin
  // away.
  paragraph: (node, children, ancestors, styles) => (
    <MarkdownParagraphView
      key={node.key}
      paragraphStyle={[styles.viewSafe.paragraph, !getMarkdownNextSiblingType(node, ancestors) && closeToNext]}
      containsImage={markdownNodeContainsType(node, "image")}
    >
      {children}
    </MarkdownParagraphView>
  ),
};
/**
 * The paragraph rule reads this only when it draws, after the module has run to its end. Read
 * while `planRules` is being built, it would throw.
 */
const closeToNext = { marginBottom: 0 };
/**
 * With `linkify` off, a bare web address stays plain text.
 */
const planParser = createMarkdownParser({ linkify: false });

interface PlanCardProps {
  text: string;
  /** Stands above a plan that waits. */
  title?: string;
  description?: string;
  /**
   * Left out and "pending" give the same header but different keys, so going from one to the other
   * mounts the content anew too.
   */
  outcome?: "pending" | "approved" | "rejected" | "canceled";
  /** Shown whether the plan is open or not. */
  footer?: ReactNode;
  disableOuterSpacing?: boolean;
  testID?: string;
}

/** What an agent means to do. Its fate decides anew whether it is open. */
export function PlanCard(props: PlanCardProps) {
  return <PlanCardContent key={props.outcome ?? "proposed"} {...props} />;
}

function PlanCardContent({
  text,
  title,
  description,
  outcome,
  footer,
  disableOuterSpacing = false,
  testID,
}: PlanCardProps) {
  const { t } = useTranslation();
  // Open for a plan that waits or was approved, folded for one that was rejected or canceled.
  const [expanded, setExpanded] = useRememberedOpen(outcome !== "rejected" && outcome !== "canceled", outcome);
  const isDecided = outcome !== undefined && outcome !== "pending";
  // The outcome is part of the translation key: "approved" reads
  // `agentStream.permission.approvedPlan`. A further outcome would need a text named in the same
  // way. Once the plan is decided `title` is ignored, and before that the general heading stands
  // in only if `title` is missing, not if it is empty.
  const header = isDecided ? t(`agentStream.permission.${outcome}Plan`) : (title ?? t("agentStream.permission.plan"));
  return (
    <View testID={testID} style={[styles.card, !disableOuterSpacing && styles.spacing]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={header}
        aria-expanded={expanded}
        onPress={() => setExpanded(!expanded)}
        style={styles.header}
      >
        <View style={expanded && styles.openChevron}>
          <ThemedIcon icon={ChevronRight} size={ICON_SIZE.md} color={foregroundMuted} />
        </View>
        <Text style={styles.title}>{header}</Text>
      </Pressable>
      {expanded && (
        <View style={styles.part}>
          {description ? <Text style={styles.description}>{description}</Text> : null}
          <MarkdownRenderer compact text={text} rules={planRules} markdownParser={planParser} />
        </View>
      )}
      {footer && <View style={styles.part}>{footer}</View>}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  card: {
    gap: spacing[2],
    padding: spacing[3],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: spacing[2],
    backgroundColor: colors.surface1,
  },
  spacing: { marginVertical: spacing[3] },
  header: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 24 },
  openChevron: { transform: [{ rotate: "90deg" }] },
  title: { flexShrink: 1, color: colors.foreground, ...text.body },
  part: { gap: spacing[2] },
  description: { color: colors.foregroundMuted, ...text.body },
}));
