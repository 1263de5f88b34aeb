import { z } from "zod";
import type { QuestionFormQuestion, QuestionSelections, QuestionTexts } from "../questions/question-form";

/** What a person has filled in of a form. Questions and options are known by their places. */
export const FilledFormSchema = z.object({
  /** The options of each question, in the order of their choosing. */
  choices: z.record(z.string(), z.array(z.number())),
  texts: z.record(z.string(), z.string()),
  /** The question that the person has come to. */
  position: z.number().int().nonnegative(),
});
export type FilledForm = z.infer<typeof FilledFormSchema>;

export const EMPTY_FORM: FilledForm = { choices: {}, texts: {}, position: 0 };

/** Chosen again, an option is taken back. A question for one answer keeps the latest one, be it an option or a text. */
export function chooseOption(
  form: FilledForm,
  { multiSelect }: QuestionFormQuestion,
  place: number,
  option: number,
): FilledForm {
  const chosen = form.choices[place] ?? [];
  const others = multiSelect ? chosen.filter((choice) => choice !== option) : [];
  return {
    ...form,
    choices: { ...form.choices, [place]: chosen.includes(option) ? others : [...others, option] },
    texts: multiSelect ? form.texts : { ...form.texts, [place]: "" },
  };
}

export function typeAnswer(
  form: FilledForm,
  { multiSelect }: QuestionFormQuestion,
  place: number,
  text: string,
): FilledForm {
  const choices = text === "" || multiSelect ? form.choices : { ...form.choices, [place]: [] };
  return { ...form, choices, texts: { ...form.texts, [place]: text } };
}

/** Goes to another question. From now on the one that is left has been seen, and may be empty on purpose. */
export function goToQuestion(form: FilledForm, position: number): FilledForm {
  const { position: left, texts } = form;
  return { ...form, position, texts: { ...texts, [left]: texts[left] ?? "" } };
}

export function readSelections({ choices }: FilledForm): QuestionSelections {
  return new Map(Object.entries(choices).map(([place, chosen]) => [Number(place), new Set(chosen)]));
}

export function readTexts({ texts }: FilledForm): QuestionTexts {
  return new Map(Object.entries(texts).map(([place, text]) => [Number(place), text]));
}
