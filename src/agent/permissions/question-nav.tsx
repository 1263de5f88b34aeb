import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { moveFocusWithArrows } from "@/ui/controls/arrow-focus";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { Check, Circle } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { QuestionFormQuestion } from "../questions/question-form";

interface Props {
  questions: readonly QuestionFormQuestion[];
  activeIndex: number;
  isAnswered: (index: number) => boolean;
  isResponding: boolean;
  onSelect: (index: number) => void;
}

/** Leads to any question of a form, answered or not. */
export function QuestionNav({ questions, activeIndex, isAnswered, isResponding, onSelect }: Props) {
  return (
    <View role="tablist" onKeyDown={moveFocusWithArrows} style={styles.tabs}>
      {questions.map(({ header }, index) => (
        <QuestionNavButton
          key={index}
          header={header}
          // In every language, as tests and tools know it.
          label={`Question ${index + 1} of ${questions.length}`}
          isActive={index === activeIndex}
          isAnswered={isAnswered(index)}
          isResponding={isResponding}
          onSelect={() => onSelect(index)}
        />
      ))}
    </View>
  );
}

interface ButtonProps {
  header: string;
  label: string;
  isActive: boolean;
  isAnswered: boolean;
  isResponding: boolean;
  onSelect: () => void;
}

function QuestionNavButton({ header, label, isActive, isAnswered, isResponding, onSelect }: ButtonProps) {
  return (
    <Pressable
      role="tab"
      aria-label={label}
      aria-selected={isActive}
      tabIndex={isActive ? 0 : -1}
      disabled={isResponding}
      onPress={onSelect}
      onKeyDown={pressWithSpace(onSelect)}
      style={({ pressed }) => [styles.tab, isActive && styles.activeTab, pressed && styles.pressed]}
    >
      <ThemedIcon icon={isAnswered ? Check : Circle} size={12} color={foregroundMuted} />
      <Text numberOfLines={1} style={[styles.header, isActive && styles.activeHeader]}>
        {header}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  tabs: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    maxWidth: "100%",
    minHeight: { xs: 44, md: 28 },
    paddingHorizontal: spacing[3],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
    _web: { _hover: { backgroundColor: colors.surface2 } },
  },
  activeTab: { borderColor: colors.foregroundMuted, backgroundColor: colors.surface2 },
  pressed: { opacity: 0.9 },
  header: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  activeHeader: { color: colors.foreground },
}));
