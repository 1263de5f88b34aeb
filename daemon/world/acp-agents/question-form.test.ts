import type { ElicitationSchema } from "@agentclientprotocol/sdk";
import { expect, test } from "vitest";
import { QuestionForm } from "./question-form.ts";

const ask = (properties: ElicitationSchema["properties"], required: string[] = []) =>
  new QuestionForm({
    mode: "form",
    sessionId: "1",
    message: "Which currency?",
    requestedSchema: { type: "object", properties, required },
  });
const accept = (answers: object) => ({ behavior: "allow" as const, updatedInput: { answers: { ...answers } } });

/** As Claude's adapter asks. */
const option = (name: string, description: string) => ({
  const: name,
  title: `${name} — ${description}`,
  _meta: { "_claude/askUserQuestionOption": { description } },
});
const options = [option("EUR", "euros"), option("EUR, USD", "both"), option("USD", "dollars")];
const own = { type: "string" as const, title: "Other" };

test("a question with options and room for other words is one question", () => {
  const form = ask({ question_0: { type: "string", title: "Currency", oneOf: options }, question_0_custom: own });
  const shown = [{ label: "EUR", description: "euros" }, {}, {}];
  expect(form.request.input).toMatchObject({
    questions: [{ question: "Which currency?", header: "Currency", allowOther: true, options: shown }],
  });
  expect(form.answer(accept({ Currency: "USD" }))).toEqual({ action: "accept", content: { question_0: "USD" } });
  expect(form.answer(accept({ Currency: "Yen" }))).toMatchObject({ content: { question_0_custom: "Yen" } });
  expect(form.answer({ behavior: "deny" })).toEqual({ action: "decline" });
  expect(form.answer(undefined)).toEqual({ action: "cancel" });
});

test("a choice is described by its mark, by its own words, or not at all", () => {
  const marked = {
    ...option("EUR", ""),
    description: "euros",
    _meta: { "_claude/askUserQuestionOption": { preview: "1 €" } },
  };
  const form = ask({ currency: { type: "string", oneOf: [marked, { const: "USD", title: "Dollars" }] } });
  const shown = [{ label: "EUR", description: "euros" }, { label: "Dollars" }];
  expect(form.request.input).toMatchObject({ questions: [{ options: shown }] });
});

test("each answer gets back to its field, in the field's own form", () => {
  const form = ask(
    {
      a: { type: "array", title: "Same", items: { anyOf: options } },
      b: { type: "array", title: "Same", items: { anyOf: options } },
      b_custom: own,
      many: { type: "integer", title: "How many?" },
      sure: { type: "boolean", title: "Sure?" },
      name: { type: "string", title: "Name" },
    },
    ["name"],
  );
  expect(form.request.input?.["questions"]).toMatchObject([{}, {}, { allowEmpty: true }, {}, { allowEmpty: false }]);
  const answers = { Same: "USD, EUR, USD", "Same 2": "EUR, Yen", "How many?": "3", "Sure?": "No", Name: "Ada" };
  expect(form.answer(accept(answers))).toEqual({
    action: "accept",
    content: { a: ["USD", "EUR, USD"], b_custom: "EUR, Yen", many: 3, sure: false, name: "Ada" },
  });
});
