import { LRUCache } from "@/base/lru-cache";
import type { RowMemory } from "../row-memory";

/** The place in a conversation that is being read. */
export interface ReadingSpot {
  itemId: string;
  /** How far the row's top lies below that of the view. */
  top: number;
}

/** What the reader finds again in a conversation whose panel was gone for a while: only a few stay mounted. */
interface KeptView {
  rows: RowMemory;
  /** Null at the end. */
  spot: ReadingSpot | null;
}

const views = new LRUCache<string, KeptView>(50);

export function getKeptView(agentId: string): KeptView {
  let view = views.get(agentId);
  if (!view) views.set(agentId, (view = { rows: new Map(), spot: null }));
  return view;
}

/** By which the conversation of a subagent is known that runs inside of its parent's provider. */
export function nameSubagentView({ parentAgentId, subagentId }: { parentAgentId: string; subagentId: string }): string {
  return `provider:${encodeURIComponent(parentAgentId)}:${encodeURIComponent(subagentId)}`;
}

export function keepReadingSpot(agentId: string, spot: ReadingSpot | null): void {
  getKeptView(agentId).spot = spot;
}

/** For a conversation whose tab was closed: it begins at its end again. */
export function forgetKeptView(agentId: string): void {
  views.delete(agentId);
}
