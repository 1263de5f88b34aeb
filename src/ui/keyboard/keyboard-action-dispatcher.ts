/**
 * Something that a key, a menu or a command asks for by name. Actions that carry more extend this record, and are told
 * apart by their id.
 */
export interface KeyboardAction {
  id: string;
  /** Where the action belongs. It does not choose the handler. */
  scope: "global" | "workspace" | "sidebar" | "message-input";
  /** Which of several is meant, from 1 on. */
  index?: number;
  /** How many steps on (1) or back (-1). */
  delta?: number;
}

export interface KeyboardActionHandler {
  /** A handler takes the place of an earlier one with the same id. */
  handlerId: string;
  /** The ids of the actions that it can carry out. */
  actions: readonly string[];
  enabled: boolean;
  /** Asked with every action. */
  isActive?: () => boolean;
  /**
   * The highest is asked first: 0 for what works in the whole app, 100 for the screen in focus, 200 for the control in
   * focus, 250 for what lies open above that.
   */
  priority: number;
  /** Answers true when it has carried out the action; with false the next handler is asked. */
  handle: (action: KeyboardAction) => boolean;
}

export interface KeyboardActionDispatcher {
  /** Gives back what ends this registration, and none that has taken its place. */
  registerHandler: (handler: KeyboardActionHandler) => () => void;
  /** True when a handler has carried out the action. */
  dispatch: (action: KeyboardAction) => boolean;
}

export function createKeyboardActionDispatcher(): KeyboardActionDispatcher {
  /** By their ids, the newest last. */
  const handlers = new Map<string, KeyboardActionHandler>();
  return {
    registerHandler(handler) {
      const { handlerId } = handler;
      const registration = { ...handler };
      handlers.delete(handlerId);
      handlers.set(handlerId, registration);
      return () => {
        if (handlers.get(handlerId) === registration) handlers.delete(handlerId);
      };
    },
    dispatch(action) {
      return [...handlers.values()]
        .filter(({ actions, enabled, isActive }) => actions.includes(action.id) && enabled && (isActive?.() ?? true))
        .toReversed() // Of handlers with the same priority, the newest is asked first.
        .toSorted((one, other) => other.priority - one.priority)
        .some(({ handle }) => handle(action));
    },
  };
}
