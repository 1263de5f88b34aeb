import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { WrappedCode } from "@/rich-text/code/wrapped-code";
import { Button } from "@/ui/controls/button";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { ToolCallDetailsContent } from "../tool-calls/tool-call-details-content";
import { isNamedIn, readSubject } from "./read-subject";
import { revealAllHidden } from "./reveal-hidden";

interface Props {
  detail: ToolCallDetail;
  /** What the person has read above. */
  title?: string;
  /** The folder in which the agent works: commands run there unless something else is said. */
  cwd?: string;
}

const CLOSED_HEIGHT = 200;

/** What an agent wants to do. Nothing of it is out of sight without a word: it wraps, and what is long can be opened. */
export function PermissionDetails({ detail, title = "", cwd }: Props) {
  const shown = revealAllHidden(detail);
  const subject = readSubject(shown, cwd);
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const [height, setHeight] = useState(0);
  const [isOpen, setOpen] = useState(false);
  const isClosed = !isOpen && height > CLOSED_HEIGHT;
  return (
    <View style={styles.details}>
      <View style={!isOpen && styles.closed}>
        <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
          <WrappedCode value>
            {/* Without the tool's name: what is asked for is shown as it is, and nothing of it left out. */}
            <ToolCallDetailsContent
              fillAvailableHeight
              subject={subject && isNamedIn(title, subject) ? undefined : subject}
              detail={shown}
            />
          </WrappedCode>
        </View>
      </View>
      {isClosed && (
        <View style={styles.more}>
          <Button
            size={isCompact ? "md" : "sm"}
            variant="ghost"
            accessibilityState={{ expanded: false }}
            onPress={() => setOpen(true)}
          >
            {t("agentStream.permission.showAll")}
          </Button>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors }) => ({
  details: { borderWidth: 1, borderColor: colors.border, borderRadius: borderRadius.md, overflow: "hidden" },
  closed: { maxHeight: CLOSED_HEIGHT, overflow: "hidden" },
  more: { borderTopWidth: 1, borderTopColor: colors.border },
}));
