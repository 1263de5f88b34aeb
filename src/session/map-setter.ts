import type { SessionAccess } from "./session-access.ts";
import type { SessionState } from "./session-state.ts";

type MapField = {
  [Field in keyof SessionState]: SessionState[Field] extends ReadonlyMap<string, unknown> ? Field : never;
}[keyof SessionState];

/** The new value, or what makes it of the present one. */
export type Change<Value> = Value | ((current: Value) => Value);

export function applyChange<Value extends object>(change: Change<Value>, current: Value): Value {
  return typeof change === "function" ? change(current) : change;
}

export type MapSetter<Field extends MapField> = (serverId: string, change: Change<SessionState[Field]>) => void;

/** An action that replaces one map of a host. */
export function mapSetter<Field extends MapField>({ update }: SessionAccess, field: Field): MapSetter<Field> {
  return (serverId, change) =>
    update(serverId, (session) => ({ [field]: applyChange<SessionState[Field]>(change, session[field]) }));
}

type ValueField = Exclude<keyof SessionState, MapField>;

/** An action that replaces one plain value of a host. */
export function valueSetter<Field extends ValueField>({ update }: SessionAccess, field: Field) {
  return (serverId: string, value: SessionState[Field]): void => update(serverId, () => ({ [field]: value }));
}
