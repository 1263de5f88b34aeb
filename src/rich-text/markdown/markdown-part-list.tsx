/*
 * Draws a markdown text that has already been split into parts. The parts are grouped first:
 * images with text become a row with the text beside them, while a single part becomes markdown,
 * an inline image or a collapsible box. An opened box draws its body with the same list, so boxes
 * can nest. Each list tells its groups which one is last, which decides the space below them, and
 * hands on rendererProps as one unchanged object, so the memoized list can skip a drawing when its
 * parts are the same too.
 */
import { memo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronDown, ChevronRight } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { groupMarkdownParts, type MarkdownImageTextGroup as ImageTextGroup } from "./group-markdown-parts";
import { MarkdownFragment, type MarkdownRendererProps } from "./markdown-fragment";
import { MarkdownFlowImage, MarkdownInlineImage } from "./markdown-images";
import type { HtmlishMarkdownPart, MarkdownDetailsPart } from "./split-htmlish-markdown";

interface PartListProps {
  parts: HtmlishMarkdownPart[];
  rendererProps: MarkdownRendererProps;
}

export const MarkdownPartList = memo(function MarkdownPartList({ parts, rendererProps }: PartListProps) {
  const groups = groupMarkdownParts(parts);
  return (
    <View>
      {groups.map((group, index) => {
        // Position is part of the key, so a box that was opened stays open while text is added
        // after it. Parts put in before it would shift the keys, and with them the state.
        const key = `${group.kind}:${index}`;
        const place = { isLast: index === groups.length - 1, rendererProps };
        if (group.kind === "part") return <MarkdownPart key={key} part={group.part} {...place} />;
        return <MarkdownImageTextGroup key={key} group={group} {...place} />;
      })}
    </View>
  );
});

interface PartProps<Part> {
  part: Part;
  isLast: boolean;
  rendererProps: MarkdownRendererProps;
}

function MarkdownPart({ part, isLast, rendererProps }: PartProps<HtmlishMarkdownPart>) {
  if (part.kind === "details") return <MarkdownDetails part={part} isLast={isLast} rendererProps={rendererProps} />;
  if (part.kind === "inlineImage") return <MarkdownInlineImage part={part} onLinkPress={rendererProps.onLinkPress} />;
  // Empty text draws nothing, not even an empty view.
  return part.text ? <MarkdownFragment text={part.text} isLast={isLast} rendererProps={rendererProps} /> : null;
}

/**
 * The body is mounted while the box is open and not before, so closed details cost no parsing.
 * Closing it also drops the state within: boxes that were open inside are closed when it opens
 * again. A body that was not split into parts is drawn as one markdown part.
 */
function MarkdownDetails({ part, isLast, rendererProps }: PartProps<MarkdownDetailsPart>) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={[styles.details, !isLast && styles.followed]}>
      <Pressable
        accessibilityRole="button"
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={styles.summaryRow}
      >
        <ThemedIcon icon={isOpen ? ChevronDown : ChevronRight} size={14} color={foregroundMuted} />
        <Text style={styles.summary}>{part.summary || t("message.activity.details")}</Text>
      </Pressable>
      {isOpen && (
        <View style={styles.body}>
          <MarkdownPartList
            parts={part.bodyParts ?? [{ kind: "markdown", text: part.body }]}
            rendererProps={rendererProps}
          />
        </View>
      )}
    </View>
  );
}

interface GroupProps {
  group: ImageTextGroup;
  isLast: boolean;
  rendererProps: MarkdownRendererProps;
}

/**
 * The lead stands beside the images and the rest goes below them at full width. The lead is passed
 * as last, wherever the group stands, because the row itself keeps the distance: it has a margin
 * if a rest or another group follows, and none when it ends the list.
 */
function MarkdownImageTextGroup({ group: { images, lead, rest }, isLast, rendererProps }: GroupProps) {
  return (
    <>
      <View style={[styles.imageText, (rest || !isLast) && styles.imageTextFollowed]}>
        {images.map((image, index) => (
          <MarkdownFlowImage key={`${image.src}:${index}`} part={image} onLinkPress={rendererProps.onLinkPress} />
        ))}
        <View style={styles.lead}>
          <MarkdownFragment text={lead} isLast rendererProps={rendererProps} />
        </View>
      </View>
      {rest ? <MarkdownFragment text={rest} isLast={isLast} rendererProps={rendererProps} /> : null}
    </>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  details: { borderWidth: 1, borderColor: colors.border, borderRadius: borderRadius.md, overflow: "hidden" },
  followed: { marginBottom: spacing[2] },
  summaryRow: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    backgroundColor: colors.surface2,
  },
  summary: {
    flex: 1,
    color: colors.foreground,
    ...text.body,
  },
  body: { padding: spacing[3] },
  imageText: { flexDirection: "row", alignItems: "flex-start", gap: spacing[2] },
  imageTextFollowed: { marginBottom: spacing[3] },
  lead: { flex: 1, minWidth: 0 },
}));
