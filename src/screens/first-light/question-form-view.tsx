/*
 * Draws an agent's questions with their options and text fields, and hands the collected answers
 * to its owner. Choices and typed texts are kept apart in two maps, both keyed by the question's
 * place in the list. Send stays disabled until those maps answer the questions. The other button
 * either submits too or dismisses, depending on the questions. Nothing is sent from here: onAnswer
 * and onDismiss do that.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  areQuestionsAnswered,
  buildQuestionFormAnswers,
  questionShowsTextInput,
  resolveDismissLabel,
  shouldSubmitEmptyOnDismiss,
  type QuestionFormQuestion,
  type QuestionSelections,
  type QuestionTexts,
} from "@/agent/questions/question-form";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { pressWithSpace } from "@/ui/controls/press-with-space";

interface Props {
  questions: QuestionFormQuestion[];
  /**
   * Locks the options and both buttons, while text fields can still be typed in.
   */
  isDisabled: boolean;
  onAnswer: (answers: Record<string, string>) => void;
  onDismiss: () => void;
}

/** Chosen again, an option is taken back. */
function choose(before: QuestionSelections, index: number, option: number, isMulti: boolean): QuestionSelections {
  // A copy, so that the set in the previous state stays untouched. A question without an entry yet
  // gives an empty set.
  const chosen = new Set(before.get(index));
  // Must come before clear, which would lose whether the option was chosen. With one choice
  // allowed and {1} chosen, pressing 2 gives {2}, and pressing 2 again gives an empty set.
  const wasChosen = chosen.delete(option);
  // With several choices allowed the others stay: {0, 2} becomes {0} when 2 is pressed, and {0, 1,
  // 2} when 1 is.
  if (!isMulti) chosen.clear();
  if (!wasChosen) chosen.add(option);
  // React compares state by identity, so a change needs a new map; changing the old one in place
  // would not draw the choice.
  return new Map(before).set(index, chosen);
}

export function QuestionForm({ questions, isDisabled, onAnswer, onDismiss }: Props) {
  const { t } = useTranslation();
  // Keys are indexes into questions, so the order must not change while the form is mounted, or
  // choices would move to another question.
  const [selections, setSelections] = useState<QuestionSelections>(new Map());
  // The fields get no value from here and hold their own text; this map just follows what is
  // typed. A question has no entry until its field first changes.
  const [texts, setTexts] = useState<QuestionTexts>(new Map());
  const submit = () => onAnswer(buildQuestionFormAnswers(questions, selections, texts));
  return (
    <>
      {questions.map((question, index) => (
        <View key={index} style={styles.question}>
          <Text style={styles.text}>{question.question}</Text>
          <View
            style={styles.options}
            role={question.multiSelect ? "group" : "radiogroup"}
            aria-label={question.question}
          >
            {question.options.map(({ label, description }, option) => {
              const isChosen = selections.get(index)?.has(option) ?? false;
              // One handler for pointer and space bar, so both toggle in the same way.
              const press = () => setSelections(choose(selections, index, option, question.multiSelect));
              return (
                <Pressable
                  key={option}
                  role={question.multiSelect ? "checkbox" : "radio"}
                  aria-checked={isChosen}
                  disabled={isDisabled}
                  style={[styles.option, isChosen && styles.chosen]}
                  onPress={press}
                  onKeyDown={pressWithSpace(press)}
                >
                  <Text style={styles.label}>{label}</Text>
                  {description && <Text style={styles.description}>{description}</Text>}
                </Pressable>
              );
            })}
          </View>
          {questionShowsTextInput(question) && (
            <FormTextInput
              size="sm"
              accessibilityLabel={question.question}
              placeholder={question.placeholder}
              onChangeText={(text) => setTexts((before) => new Map(before).set(index, text))}
            />
          )}
        </View>
      ))}
      <View style={styles.actions}>
        <Button
          size="sm"
          variant="outline"
          disabled={isDisabled}
          onPress={shouldSubmitEmptyOnDismiss(questions) ? submit : onDismiss}
        >
          {resolveDismissLabel(questions, t("common.actions.dismiss"))}
        </Button>
        <Button
          size="sm"
          variant="default"
          disabled={isDisabled || !areQuestionsAnswered(questions, selections, texts)}
          onPress={submit}
        >
          {t("composer.input.send")}
        </Button>
      </View>
    </>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  question: { gap: spacing[2], paddingTop: spacing[2] },
  text: { color: colors.foregroundMuted, ...text.body },
  options: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
  option: {
    maxWidth: "100%",
    justifyContent: "center",
    gap: spacing[0.5],
    paddingVertical: spacing[2],
    paddingHorizontal: spacing[3],
    borderWidth: 1,
    borderColor: colors.borderAccent,
    borderRadius: borderRadius.lg,
  },
  chosen: { borderColor: colors.accent, backgroundColor: colors.surface2 },
  label: { color: colors.foreground, ...text.body },
  description: { color: colors.foregroundMuted, ...text.caption },
  actions: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[2], paddingTop: spacing[1] },
}));
