/*
 * Turns a block's source, phase and colour scheme into a reducer's state, and keeps a cache of
 * drawing sizes that all blocks share. Each render looks the source up there and passes what it
 * finds to the reducer as input. A drawing that arrives goes into the cache before the state hears
 * of it.
 */
import { useReducer } from "react";
import type { MermaidRenderedMessage, MermaidRenderRequest } from "./mermaid-messages";
import {
  containsUnsafeMermaidSource,
  createMermaidRenderModel,
  getMermaidRenderRequest,
  reduceMermaidRenderModel,
  type MermaidRenderModel,
  type MermaidVisibleRender,
} from "./mermaid-render-model";
import type { TextPhase } from "../reveal/text-reveal";

const CACHE_SIZE = 50;
/** The sizes of recent drawings, in the order in which they were first drawn. */
const renders = new Map<string, MermaidVisibleRender>();

const keyOf = (source: string, colorScheme: string) => `${colorScheme}\0${source}`;

function remember(render: MermaidVisibleRender): void {
  const key = keyOf(render.source, render.colorScheme);
  const [first] = renders.keys();
  // Setting a known key again keeps its old place, so only a new key pushes out the oldest: the
  // 51st drops the first.
  if (renders.size >= CACHE_SIZE && !renders.has(key)) renders.delete(first!);
  renders.set(key, render);
}

interface RenderModel {
  state: MermaidRenderModel;
  request: MermaidRenderRequest | null;
  rendered: (message: MermaidRenderedMessage) => void;
  renderFailed: (revision: number) => void;
}

/** Follows what a block's diagram should show and what of it is drawn. */
export function useMermaidRenderModel(source: string, phase: TextPhase, colorScheme: "light" | "dark"): RenderModel {
  const input = {
    source,
    phase,
    colorScheme,
    rejected: containsUnsafeMermaidSource(source),
    cached: renders.get(keyOf(source, colorScheme)) ?? null,
  };
  const [state, dispatch] = useReducer(reduceMermaidRenderModel, input, createMermaidRenderModel);
  const changed = { type: "inputChanged", input } as const;
  // This dispatch during render makes React render again at once. It ends only because the reducer
  // returns the same object when the input changes nothing.
  if (reduceMermaidRenderModel(state, changed) !== state) dispatch(changed);
  return {
    state,
    request: getMermaidRenderRequest(state),
    // Filed under the source and scheme of the message, which the block may have left behind
    // since.
    rendered: ({ revision, source: drawn, colorScheme: scheme, height, width }) => {
      remember({ source: drawn, colorScheme: scheme, height, width });
      dispatch({ type: "rendered", revision, source: drawn, colorScheme: scheme, dimensions: { height, width } });
    },
    renderFailed: (revision) => dispatch({ type: "renderFailed", revision }),
  };
}
