import type { MermaidRenderRequest } from "./mermaid-messages";

import type { TextPhase } from "../reveal/text-reveal";

/** A drawing that exists, with its size. */
export interface MermaidVisibleRender {
  source: string;
  colorScheme: "light" | "dark";
  height: number;
  width: number;
}

export interface MermaidRenderInput {
  source: string;
  phase: TextPhase;
  colorScheme: "light" | "dark";
  /** The source must not reach the page. */
  rejected: boolean;
  /** An earlier drawing of just this. */
  cached: MermaidVisibleRender | null;
}

export interface MermaidRenderModel {
  revision: number;
  source: string;
  phase: TextPhase;
  colorScheme: "light" | "dark";
  status: "pending" | "rendered" | "failed" | "rejected";
  visible: MermaidVisibleRender | null;
}

export type MermaidRenderEvent =
  | { type: "inputChanged"; input: MermaidRenderInput }
  | ({ type: "rendered"; dimensions: { height: number; width: number } } & MermaidRenderRequest)
  | { type: "renderFailed"; revision: number };

export function createMermaidRenderModel(input: MermaidRenderInput): MermaidRenderModel {
  return startRevision(1, input, null);
}

function startRevision(
  revision: number,
  { source, phase, colorScheme, rejected, cached }: MermaidRenderInput,
  earlier: MermaidVisibleRender | null,
): MermaidRenderModel {
  const status = rejected ? "rejected" : "pending";
  return withoutStaleDrawing({ revision, source, phase, colorScheme, status, visible: cached ?? earlier });
}

/** While a text grows, the drawing of its beginning may stay; in the end only a drawing of all of it counts. */
function withoutStaleDrawing(model: MermaidRenderModel): MermaidRenderModel {
  const isRefused = model.status === "failed" || model.status === "rejected";
  return isRefused && model.phase === "complete" ? { ...model, visible: null } : model;
}

export function reduceMermaidRenderModel(state: MermaidRenderModel, event: MermaidRenderEvent): MermaidRenderModel {
  switch (event.type) {
    case "inputChanged": {
      const { input } = event;
      if (input.source !== state.source || input.colorScheme !== state.colorScheme)
        return startRevision(state.revision + 1, input, state.visible);
      return input.phase === state.phase ? state : withoutStaleDrawing({ ...state, phase: input.phase });
    }
    case "rendered": {
      const { revision, source, colorScheme, dimensions } = event;
      if (colorScheme !== state.colorScheme) return state;
      const visible = { source, colorScheme, ...dimensions };
      if (revision === state.revision && source === state.source) return { ...state, status: "rendered", visible };
      const isLongerBeginning =
        state.phase === "streaming" &&
        revision < state.revision &&
        state.source.startsWith(source) &&
        source.length > (state.visible?.source.length ?? -1);
      return isLongerBeginning ? { ...state, visible } : state;
    }
    case "renderFailed":
      return event.revision === state.revision ? withoutStaleDrawing({ ...state, status: "failed" }) : state;
  }
}

export function getMermaidRenderRequest(state: MermaidRenderModel): MermaidRenderRequest | null {
  const { revision, source, colorScheme, status } = state;
  return status === "pending" ? { revision, source, colorScheme } : null;
}

/** Diagrams that are made of words alone: a step of a journey may begin with "Click". */
const OF_WORDS = /^\s*(journey|timeline|mindmap|kanban)\b/;

/** A line that gives a node something to do when it is clicked. Before an arrow, "click" is just a node's name. */
const CLICKS = /(^|;)[ \t]*click[^\S\n]+(?!\s|--|-\.|->|==|~~|[<|:])/im;

/** Diagrams come from agents and strangers: one with settings of its own, or with something to click on, is refused. */
export function containsUnsafeMermaidSource(source: string): boolean {
  const [front = ""] = /^\s*---[^]*?\n---/.exec(source) ?? [];
  // A key can also be written with escapes; a title may well speak of a configuration, and a label of "JavaScript: ...".
  if (/\bconfig["']?\s*:|\\[xu]/i.test(front) || /%%\{|javascript:\S|=[\s"']*javascript:/i.test(source)) return true;
  return !OF_WORDS.test(source.slice(front.length)) && CLICKS.test(source);
}
