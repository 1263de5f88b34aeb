import type { CreateElicitationRequest, CreateElicitationResponse } from "@agentclientprotocol/sdk";
import { z } from "zod";
import { isRecord } from "../../../src/base/is-record.ts";
import type { AgentPermissionRequest, AgentPermissionResponse } from "../../../src/protocol/agent-permissions.ts";

/** Claude's adapter puts an option's description behind its name in the title, and by itself under this mark. */
const MarkSchema = z.object({ "_claude/askUserQuestionOption": z.object({ description: z.string().optional() }) });

const OptionsSchema = z
  .array(
    z.object({
      const: z.string(),
      title: z.string().nullish(),
      description: z.string().nullish(),
      _meta: z.unknown().optional(),
    }),
  )
  .transform((options) =>
    options.map(({ const: value, title, description, _meta }) => {
      const mark = MarkSchema.safeParse(_meta).data?.["_claude/askUserQuestionOption"];
      return {
        value,
        label: mark ? value : (title ?? value),
        description: mark?.description ?? description ?? undefined,
      };
    }),
  );
const NamesSchema = z.array(z.string()).transform((names) => names.map((value) => ({ value, label: value })));

const FieldSchema = z.object({
  type: z.string(),
  title: z.string().nullish(),
  description: z.string().nullish(),
  oneOf: OptionsSchema.nullish(),
  enum: NamesSchema.nullish(),
  items: z.object({ anyOf: OptionsSchema.optional(), enum: NamesSchema.optional() }).nullish(),
});
const SchemaSchema = z.object({
  properties: z.record(z.string(), FieldSchema).default({}),
  required: z.array(z.string()).nullish(),
});

interface Choice {
  value: string | boolean;
  label: string;
  description?: string | undefined;
}

interface Question {
  key: string;
  type: string;
  /** The app gives the answer by this. */
  header: string;
  words: string;
  choices: readonly Choice[];
  /** The field for an answer of the person's own, in place of a choice. */
  ownKey: string | undefined;
  isRequired: boolean;
}

const answers: readonly Choice[] = [
  { value: true, label: "Yes" },
  { value: false, label: "No" },
];

/** What an agent wants to know, as the app asks it, and the way back to what the agent has asked for. */
export class QuestionForm {
  readonly request: Omit<AgentPermissionRequest, "id" | "provider">;
  readonly #questions: readonly Question[];

  /** Fails where the agent asks for something that is no form. */
  constructor(request: CreateElicitationRequest) {
    const { message } = request;
    const { properties, required } = SchemaSchema.parse("requestedSchema" in request ? request.requestedSchema : {});
    const isOwn = (key: string) => key.endsWith("_custom") && key.slice(0, -"_custom".length) in properties;
    const asked = Object.entries(properties).filter(([key]) => !isOwn(key));
    this.#questions = asked.map(([key, field], index) => {
      const { type, title, description, items } = field;
      const choices = field.oneOf ?? field.enum ?? items?.anyOf ?? items?.enum ?? (type === "boolean" ? answers : []);
      const ownKey = `${key}_custom`;
      const words = description ?? (asked.length === 1 ? undefined : title) ?? message;
      // Two questions can have the same title.
      const isTaken = asked.some(([, other], place) => place < index && other.title === title);
      const header = !title || isTaken ? `${title ?? "Question"} ${index + 1}` : title;
      const isRequired = required?.includes(key) ?? false;
      return { key, type, header, words, choices, ownKey: ownKey in properties ? ownKey : undefined, isRequired };
    });
    const questions = this.#questions.map(({ header, words: question, type, choices, ownKey, isRequired }) => ({
      question,
      header,
      options: choices.map(({ label, description }) => ({ label, ...(description && { description }) })),
      multiSelect: type === "array",
      allowOther: ownKey !== undefined,
      allowEmpty: !isRequired,
    }));
    // A form without fields only wants a yes or no.
    if (questions.length === 0) this.request = { kind: "other", name: "Question", title: message };
    else this.request = { kind: "question", name: "Question", title: message, input: { questions } };
  }

  /** Nothing when the turn was stopped. */
  answer(response: AgentPermissionResponse | undefined): CreateElicitationResponse {
    if (!response) return { action: "cancel" };
    if (response.behavior === "deny") return { action: "decline" };
    const given = response.updatedInput?.["answers"];
    const content = this.#questions.flatMap((question) => {
      const text = isRecord(given) ? given[question.header] : undefined;
      return typeof text === "string" && text ? toContent(question, text) : [];
    });
    return { action: "accept", content: Object.fromEntries(content) };
  }
}

type Content = [key: string, value: string | number | boolean | string[]];

function toContent({ key, type, choices, ownKey }: Question, text: string): Content[] {
  const own: Content[] = ownKey === undefined ? [] : [[ownKey, text]];
  if (type === "array") {
    const chosen = readChoices(choices, text);
    return chosen ? [[key, chosen]] : own;
  }
  if (choices.length > 0) {
    const choice = choices.find(({ label }) => label === text);
    return choice ? [[key, choice.value]] : own;
  }
  if (type !== "number" && type !== "integer") return [[key, text]];
  const number = Number(text);
  return Number.isFinite(number) ? [[key, number]] : [];
}

/** The app joins what was chosen by commas, which the labels may have too. Nothing when there is more than that. */
function readChoices(choices: readonly Choice[], text: string): string[] | undefined {
  if (text === "") return [];
  for (const choice of choices) {
    const { value, label } = choice;
    if (text !== label && !text.startsWith(`${label}, `)) continue;
    const others = choices.filter((other) => other !== choice);
    const rest = readChoices(others, text.slice(label.length + 2));
    if (rest) return [String(value), ...rest];
  }
  return undefined;
}
