import { useId, type Ref } from "react";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { moveFocusWithArrows } from "@/ui/controls/arrow-focus";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { Check } from "@/ui/icons";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";
import type { QuestionFormQuestion } from "../questions/question-form";
import { useIfMeant } from "./meant-presses";

interface Props {
  question: QuestionFormQuestion;
  chosen: ReadonlySet<number> | undefined;
  isResponding: boolean;
  /** Gets the option's index. */
  onToggle: (option: number) => void;
  /** Gets the option that the Tab key leads to first. */
  firstStop: Ref<HostInstance>;
}

export function QuestionOptions({ question, chosen, isResponding, onToggle, firstStop }: Props) {
  const { question: text, options, multiSelect } = question;
  // The Tab key stops only once at a group of radio buttons, and the arrow keys move the focus within it. Unlike in
  // other groups they do not choose, since a choice may already lead to the next question.
  const stop = multiSelect ? 0 : ([...(chosen ?? [])][0] ?? 0);
  return (
    <View
      role={multiSelect ? "group" : "radiogroup"}
      aria-label={text}
      onKeyDown={moveFocusWithArrows}
      style={styles.options}
    >
      {options.map((option, index) => (
        <QuestionOptionRow
          key={index}
          ref={index === stop ? firstStop : undefined}
          {...option}
          isSelected={chosen?.has(index) ?? false}
          isStop={multiSelect || index === stop}
          multiSelect={multiSelect}
          isResponding={isResponding}
          onToggle={() => onToggle(index)}
        />
      ))}
    </View>
  );
}

interface RowProps {
  ref?: Ref<HostInstance>;
  label: string;
  description?: string;
  isSelected: boolean;
  isStop: boolean;
  multiSelect: boolean;
  isResponding: boolean;
  onToggle: () => void;
}

const accentForeground: IconColor = (colors) => colors.accentForeground;

function QuestionOptionRow(props: RowProps) {
  const { ref, label, description, isSelected, isStop, multiSelect, isResponding, onToggle } = props;
  const descriptionId = useId();
  const toggle = useIfMeant()(onToggle);
  return (
    <Pressable
      ref={ref}
      role={multiSelect ? "checkbox" : "radio"}
      aria-label={label}
      {...(isWeb ? { "aria-describedby": description && descriptionId } : { accessibilityHint: description })}
      aria-checked={isSelected}
      tabIndex={isStop ? 0 : -1}
      disabled={isResponding}
      onPress={unlessSecondPress(toggle)}
      onKeyDown={pressWithSpace(toggle)}
      style={({ pressed }) => [styles.option, isSelected && styles.chosenOption, pressed && styles.pressed]}
    >
      <View style={[styles.mark, multiSelect ? styles.square : styles.round, isSelected && styles.chosenMark]}>
        {isSelected &&
          (multiSelect ? (
            <View style={styles.fill}>
              <ThemedIcon icon={Check} size={12} color={accentForeground} />
            </View>
          ) : (
            <View style={styles.dot} />
          ))}
      </View>
      <View style={styles.texts}>
        <Text style={[styles.label, isSelected && styles.chosenLabel]}>{label}</Text>
        {description && (
          <Text id={descriptionId} style={styles.description}>
            {description}
          </Text>
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  options: { gap: spacing[1] },
  option: {
    flexDirection: "row",
    gap: spacing[3],
    minHeight: { xs: 44, md: 36 },
    paddingHorizontal: spacing[3],
    paddingVertical: { xs: spacing[3], md: spacing[2] },
    borderRadius: borderRadius.md,
    _web: { userSelect: "none", _hover: { backgroundColor: colors.surface2 } },
  },
  chosenOption: { backgroundColor: colors.surface2 },
  pressed: { opacity: 0.9 },
  mark: {
    width: 16,
    height: 16,
    // In the middle of the label's first line.
    marginTop: (text.body.lineHeight - 16) / 2,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: colors.foregroundExtraMuted,
    overflow: "hidden",
  },
  square: { borderRadius: borderRadius.base },
  round: { borderRadius: borderRadius.full },
  chosenMark: { borderColor: colors.accent },
  fill: {
    ...StyleSheet.absoluteFillObject,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: colors.accent,
  },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full, backgroundColor: colors.accent },
  texts: { flex: 1, minWidth: 0, gap: spacing[0.5] },
  label: { color: colors.foregroundMuted, ...text.body },
  chosenLabel: { color: colors.foreground },
  description: { color: colors.foregroundMuted, ...text.caption },
}));
