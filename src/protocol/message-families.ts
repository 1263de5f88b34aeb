import { z } from "zod";
import { isRecord } from "../base/is-record.ts";

/** A session message: an object with a literal `type`. */
type MessageSchema = z.ZodObject<{ type: z.ZodLiteral<string> }>;
type Family = () => readonly MessageSchema[];

/**
 * A union of messages that finds its member by `type`. Each family is built when a message is looked for that none
 * before it has, since building all of them would hold up every start. (The bundler has a module run only when it is
 * first used.)
 */
export function unionOfFamilies<Families extends readonly Family[]>(families: Families) {
  const members = new Map<string, MessageSchema>();
  let built = 0;

  function find(type: unknown): MessageSchema | undefined {
    if (typeof type !== "string") return undefined;
    while (!members.has(type) && built < families.length) {
      for (const member of families[built]!()) members.set(member.shape.type.value, member);
      built += 1;
    }
    return members.get(type);
  }

  const schema = z.unknown().check((message) => {
    const { value } = message;
    const member = isRecord(value) ? find(value.type) : undefined;
    if (!member) return void message.issues.push({ code: "custom", message: "No known message", input: value });
    const { data, error } = member.safeParse(value);
    message.value = data;
    if (error) message.issues.push(...(error.issues as z.core.$ZodRawIssue[]));
  });
  type Member = ReturnType<Families[number]>[number];
  return schema as unknown as z.ZodType<z.output<Member>, z.input<Member>>;
}
