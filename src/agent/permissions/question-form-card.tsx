import { useEffect, useMemo, useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import type { PendingPermissionEntry } from "@/session/session-state";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { Check, X } from "@/ui/icons";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import {
  areQuestionsAnswered,
  buildQuestionFormAnswers,
  isQuestionAnswered,
  parseQuestionFormQuestions,
  questionShowsTextInput,
  readQuestionWords,
  resolveDismissLabel,
  shouldSubmitEmptyOnDismiss,
  type QuestionFormQuestion,
} from "../questions/question-form";
import { chooseOption, goToQuestion, readSelections, readTexts, typeAnswer } from "./filled-form";
import { PermissionDetails } from "./permission-details";
import { QuestionNav } from "./question-nav";
import { QuestionOptions } from "./question-options";
import { revealAllHidden } from "./reveal-hidden";
import { useIfMeant } from "./meant-presses";
import { useFilledForm } from "./use-filled-form";

interface Props {
  permission: PendingPermissionEntry;
  /** Also gets the answer in the person's own words. */
  onRespond: (response: AgentPermissionResponse, words: string) => void;
  /** An answer is on its way. */
  isResponding: boolean;
}

/** What an agent wants to know, one question at a time. */
export function QuestionFormCard(props: Props) {
  const { input } = props.permission.request;
  const questions = useMemo(() => parseQuestionFormQuestions(input), [input]);
  if (!questions) return <UnreadableForm {...props} />;
  const toResponse = (answers: Record<string, string>) => ({
    behavior: "allow" as const,
    updatedInput: { ...input, answers },
  });
  return <QuestionForm {...props} questions={questions} toResponse={toResponse} />;
}

/**
 * The agent waits, whether or not its questions make a form: they are shown as they came, and can be answered in one's
 * own words. Where in the form an answer belongs is not known, so it is sent as the reason of a refusal, which every
 * agent reads.
 */
function UnreadableForm(props: Props) {
  const { t } = useTranslation();
  const { title, description, input } = props.permission.request;
  const question = {
    question:
      [title, description, ...readQuestionWords(input)].filter(Boolean).join("\n") || t("message.question.unreadable"),
    header: "answer",
    options: [],
    multiSelect: false,
    allowOther: false,
    allowEmpty: false,
  };
  return (
    <QuestionForm
      {...props}
      questions={[question]}
      toResponse={({ answer }) => ({ behavior: "deny", message: answer })}
      details={input && <PermissionDetails detail={{ type: "unknown", input, output: null }} />}
    />
  );
}

interface FormProps extends Props {
  questions: readonly QuestionFormQuestion[];
  /** How the agent is told the answers, which stand by the questions' headers. */
  toResponse: (answers: Record<string, string>) => AgentPermissionResponse;
  /** Below the question. */
  details?: ReactNode;
}

function QuestionForm({ permission, questions, toResponse, details, onRespond, isResponding }: FormProps) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const ifMeant = useIfMeant();
  const { form, isRead, fill } = useFilledForm(permission.key);
  const [pressed, setPressed] = useState<"submit" | "dismiss">();
  /** The person has gone on to the question that is shown, and what had the focus stays behind. */
  const [hasGoneOn, setGoneOn] = useState(false);

  const selections = readSelections(form);
  const texts = readTexts(form);
  const last = questions.length - 1;
  const position = Math.min(form.position, last);
  // The agent gets its own words back, as it wrote them.
  const shown = revealAllHidden(questions);
  const question = shown[position]!;
  const isAnswered = (index: number) => isQuestionAnswered(questions[index]!, index, selections, texts);
  const canGoOn = position === last ? areQuestionsAnswered(questions, selections, texts) : isAnswered(position);

  const dismissLabel = resolveDismissLabel(shown, t("common.actions.dismiss"));
  function submit() {
    const answers = buildQuestionFormAnswers(questions, selections, texts);
    onRespond(toResponse(answers), Object.values(answers).filter(Boolean).join(", ") || dismissLabel);
  }
  function goOn() {
    if (isResponding || !canGoOn) return;
    if (position < last) {
      setGoneOn(true);
      fill(goToQuestion({ ...form, position }, position + 1));
    } else {
      setPressed("submit");
      submit();
    }
  }
  function dismiss() {
    setPressed("dismiss");
    if (shouldSubmitEmptyOnDismiss(questions)) submit();
    else onRespond({ behavior: "deny", message: "Dismissed by user" }, dismissLabel);
  }
  function choose(option: number) {
    const next = chooseOption(form, question, position, option);
    const isSettled = !question.multiSelect && next.choices[position]!.length > 0 && position < last;
    if (isSettled) setGoneOn(true);
    fill(isSettled ? goToQuestion({ ...next, position }, position + 1) : { ...next, position });
  }

  const size = isCompact ? "md" : "sm";
  return (
    <View style={styles.card}>
      {questions.length > 1 && (
        <QuestionNav
          questions={shown}
          activeIndex={position}
          // Where nothing has to be said, an empty answer counts once the person has seen the question.
          isAnswered={(index) => isAnswered(index) && (texts.has(index) || selections.has(index))}
          isResponding={isResponding}
          onSelect={(index) => {
            setGoneOn(false);
            fill(goToQuestion({ ...form, position }, index));
          }}
        />
      )}
      <Text style={styles.question}>{question.question}</Text>
      {details}
      <QuestionBlock
        // Its field begins with what is filled in, which may still be on its way from the device.
        key={`${isRead}:${position}:${question.question}`}
        question={question}
        chosen={selections.get(position)}
        text={texts.get(position) ?? ""}
        isResponding={isResponding}
        takesFocus={hasGoneOn}
        onToggle={choose}
        onChangeText={(text) => fill(typeAnswer({ ...form, position }, question, position, text))}
        onSubmit={goOn}
      />
      <View style={[styles.buttons, isCompact && styles.stacked]}>
        <Button
          size={size}
          variant="outline"
          leftIcon={<ThemedIcon icon={X} size={ICON_SIZE.sm} color={foregroundMuted} />}
          style={styles.dismiss}
          textStyle={styles.dismissLabel}
          loading={isResponding && pressed === "dismiss"}
          disabled={isResponding}
          onPress={unlessSecondPress(ifMeant(dismiss))}
        >
          {dismissLabel}
        </Button>
        <Button
          size={size}
          variant="default"
          leftIcon={Check}
          loading={isResponding && pressed === "submit"}
          disabled={isResponding || !canGoOn}
          onPress={unlessSecondPress(ifMeant(goOn))}
        >
          {t(position < last ? "message.question.next" : "message.question.submit")}
        </Button>
      </View>
    </View>
  );
}

interface BlockProps {
  question: QuestionFormQuestion;
  chosen: ReadonlySet<number> | undefined;
  text: string;
  isResponding: boolean;
  takesFocus: boolean;
  onToggle: (option: number) => void;
  onChangeText: (text: string) => void;
  onSubmit: () => void;
}

/** All that one question can be answered with. */
function QuestionBlock(props: BlockProps) {
  const { question, chosen, text, isResponding, takesFocus, onToggle, onChangeText, onSubmit } = props;
  const { t } = useTranslation();
  const option = useRef<HostInstance>(null);
  const field = useRef<EditingTextInputHandle>(null);
  useEffect(() => {
    // On a phone the keyboard would come up over the question.
    if (takesFocus && isWeb) (option.current ?? field.current)?.focus();
  }, [takesFocus]);
  const hasOptions = question.options.length > 0;
  return (
    <>
      {hasOptions && (
        <QuestionOptions
          question={question}
          chosen={chosen}
          isResponding={isResponding}
          firstStop={option}
          onToggle={(index) => {
            if (!question.multiSelect) field.current?.reset();
            onToggle(index);
          }}
        />
      )}
      {questionShowsTextInput(question) && (
        <FormTextInput
          ref={field}
          size="sm"
          initialValue={text}
          accessibilityLabel={question.question}
          placeholder={
            question.placeholder ??
            t(hasOptions ? "message.question.otherPlaceholder" : "message.question.answerPlaceholder")
          }
          editable={!isResponding}
          onChangeText={onChangeText}
          onSubmitEditing={onSubmit}
          submitBehavior="submit"
          style={text ? styles.filledField : styles.field}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  card: {
    gap: spacing[3],
    padding: spacing[3],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface1,
  },
  question: { color: colors.foreground, ...text.body },
  field: { minHeight: { xs: 44, md: 32 } },
  filledField: { minHeight: { xs: 44, md: 32 }, borderColor: colors.borderAccent },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
  stacked: { flexDirection: "column", flexWrap: "nowrap" },
  // The agent words it, at any length.
  dismiss: { maxWidth: "100%", paddingVertical: spacing[1] },
  dismissLabel: { flexShrink: 1, color: colors.foregroundMuted, _web: { overflowWrap: "anywhere" } },
}));
