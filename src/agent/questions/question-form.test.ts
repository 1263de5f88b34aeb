/*
 * Tests how raw input becomes questions, and how choices and typed text become answers. The answer
 * cases go through the parser too, so their flags have the defaults that a form sees.
 */
import { expect, test } from "vitest";
import { areQuestionsAnswered, buildQuestionFormAnswers, parseQuestionFormQuestions } from "./question-form";

const options = [{ label: "A" }, { label: "B" }];
const ask = (...questions: object[]) =>
  parseQuestionFormQuestions({
    questions: questions.map((it, index) => ({ question: "?", header: `${index}`, ...it })),
  });

test("a form is understood whole or not at all", () => {
  expect(ask({ options }, { options: [{ label: 1 }] })).toBeUndefined();
  expect(parseQuestionFormQuestions({ questions: [] })).toBeUndefined();
  // Only a real true sets a flag, so "true" counts as false; `isOther` ends up in `allowOther`.
  expect(ask({ options, multiSelect: "true", isOther: true })).toMatchObject([
    { multiSelect: false, allowOther: true },
  ]);
});

// Choices are places in `options`, in the order of choosing: [1, 0] with " x " gives "B, A, x".
test.each([
  ["several choices and a text", { options, multiSelect: true, allowOther: true }, [1, 0], " x ", "B, A, x"],
  ["one choice and a text", { options, allowOther: true }, [0], "x", "x"],
  ["nothing where nothing need be said", { options: [], allowEmpty: true }, [], " ", ""],
  ["nothing chosen", { options, allowEmpty: true }, [], "", undefined],
])("%s", (_, question, chosen, text, answer) => {
  const questions = ask(question)!;
  const selections = new Map([[0, new Set(chosen)]]);
  const texts = new Map([[0, text]]);
  expect(buildQuestionFormAnswers(questions, selections, texts)["0"]).toBe(answer);
  // An empty string is an answer, so the comparison is with undefined.
  expect(areQuestionsAnswered(questions, selections, texts)).toBe(answer !== undefined);
});
