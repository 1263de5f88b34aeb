import { z } from "zod";

const flag = z
  .unknown()
  .optional()
  .transform((value) => value === true);
const optionalText = z.string().optional().catch(undefined);

const QuestionSchema = z
  .object({
    question: z.string(),
    header: z.string(),
    options: z.array(z.object({ label: z.string(), description: optionalText })),
    multiSelect: flag,
    allowOther: flag,
    isOther: flag,
    allowEmpty: flag,
    placeholder: optionalText,
    dismissLabel: optionalText,
  })
  .transform(({ isOther, allowOther, ...question }) => ({ ...question, allowOther: allowOther || isOther }));

export type QuestionFormQuestion = z.infer<typeof QuestionSchema>;

/** What is chosen of each question, by its place in the form: the options in the order of their choosing. */
export type QuestionSelections = ReadonlyMap<number, ReadonlySet<number>>;
/** What is typed into each question's own field. */
export type QuestionTexts = ReadonlyMap<number, string>;

/** The questions that an agent asks; nothing when one of them cannot be understood. */
export function parseQuestionFormQuestions(input: unknown): QuestionFormQuestion[] | undefined {
  return z.object({ questions: z.array(QuestionSchema).min(1) }).safeParse(input).data?.questions;
}

const WordedSchema = z.object({ questions: z.array(z.unknown()) });
const WordsSchema = z.object({ question: z.string() });

/** The questions' words, as far as there are any, of what makes no form. */
export function readQuestionWords(input: unknown): string[] {
  const questions = WordedSchema.safeParse(input).data?.questions ?? [];
  return questions.flatMap((question) => WordsSchema.safeParse(question).data?.question ?? []);
}

export function questionShowsTextInput({ options, allowOther }: QuestionFormQuestion): boolean {
  return options.length === 0 || allowOther;
}

export function isQuestionAnswered(
  question: QuestionFormQuestion,
  index: number,
  selections: QuestionSelections,
  otherTexts: QuestionTexts,
): boolean {
  if (selections.get(index)?.size) return true;
  if (!questionShowsTextInput(question)) return false;
  return Boolean(otherTexts.get(index)?.trim()) || question.allowEmpty;
}

export function areQuestionsAnswered(
  questions: readonly QuestionFormQuestion[] | undefined,
  selections: QuestionSelections,
  otherTexts: QuestionTexts,
): boolean {
  return questions?.every((question, index) => isQuestionAnswered(question, index, selections, otherTexts)) ?? false;
}

/** The answers by the questions' headers. A text of one's own goes before a single choice, and beside several. */
export function buildQuestionFormAnswers(
  questions: readonly QuestionFormQuestion[],
  selections: QuestionSelections,
  otherTexts: QuestionTexts,
): Record<string, string> {
  const answers = questions.flatMap((question, index): [string, string][] => {
    const { header, options, multiSelect, allowEmpty } = question;
    const labels = Array.from(selections.get(index) ?? [], (choice) => options[choice]?.label ?? "");
    const text = questionShowsTextInput(question) ? (otherTexts.get(index)?.trim() ?? "") : "";
    if (text) return [[header, multiSelect ? [...labels, text].join(", ") : text]];
    if (labels.length > 0) return [[header, labels.join(", ")]];
    return allowEmpty && options.length === 0 ? [[header, ""]] : [];
  });
  return Object.fromEntries(answers);
}

/** Where nothing has to be said, dismissing the form is an answer too. */
export function shouldSubmitEmptyOnDismiss(questions: readonly QuestionFormQuestion[]): boolean {
  return questions.length > 0 && questions.every(({ allowEmpty, options }) => allowEmpty && options.length === 0);
}

export function resolveDismissLabel(questions: readonly QuestionFormQuestion[], fallback = "Dismiss"): string {
  return questions.find(({ dismissLabel }) => dismissLabel)?.dismissLabel ?? fallback;
}
