import type { QueryClient } from "@tanstack/react-query";
import { createStore } from "zustand/vanilla";
import { extractForgeRefs, type ForgeReference } from "@/protocol/forge-references";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import { fetchQueryOptions } from "@/replica/server-data/use-server-data";
import type { ComposerAttachment, UserComposerAttachment } from "@/session/composer-attachment";
import {
  getForgeItemKey,
  isAttachmentSelectedForForgeItem,
  isForgeAttachment,
  toggleForgeAttachment,
} from "@/session/forge-attachment";
import { buildForgeSearchQueryOptions, type ForgeSearch } from "./forge-search-query";

type Attachments = readonly UserComposerAttachment[];

export interface ForgeAutoAttachInput extends Pick<ForgeSearch, "serverId" | "cwd" | "supportsForgeSearch"> {
  text: string;
  /** Of the repository that the composer's agent works in. */
  remoteUrl: string | null;
  attachments: readonly ComposerAttachment[];
  isConnected: boolean;
  setAttachments: (change: (current: Attachments) => Attachments) => void;
  /** The text speaks of a change request that it did not speak of before. */
  onChangeRequestDetected?: (() => void) | undefined;
  onChangeRequestAdded?: ((item: ForgeSearchItem) => void) | undefined;
}

interface Lookup {
  /** Undefined until that is known, null when there is no such item. */
  item: ForgeSearchItem | null | undefined;
  hasBegun: boolean;
  isAttached: boolean;
}

const holds = (attachments: readonly ComposerAttachment[], key: string): boolean =>
  attachments.some((attachment) => isForgeAttachment(attachment) && getForgeItemKey(attachment.item) === key);

/** The number at the end of an address may still be growing while the person types. */
const LOOKUP_DELAY_MS = 300;

/**
 * Attaches the issues and change requests whose addresses are in a composer's text, in the order of the text. What the
 * person has taken out does not come back.
 */
export class ForgeAutoAttach {
  /** Whether something is still being looked up. */
  readonly isResolving = createStore(() => false);
  readonly #queryClient: QueryClient;
  #input: ForgeAutoAttachInput | undefined;
  #refs: ForgeReference[] = [];
  readonly #removedKeys = new Set<string>();
  #lookups = new Map<string, Lookup>();
  /** What was to be looked up last, and where. */
  #wanted = "";
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(queryClient: QueryClient) {
    this.#queryClient = queryClient;
  }

  /** To be called whenever something of it has changed. */
  update(input: ForgeAutoAttachInput): void {
    const before = this.#input;
    this.#input = input;
    const refsBefore = this.#refs;
    if (before?.text !== input.text || before.remoteUrl !== input.remoteUrl) this.#readText(input);
    const isElsewhere = before !== undefined && (before.serverId !== input.serverId || before.cwd !== input.cwd);
    // The text has come along from another repository, and means that one.
    if (isElsewhere && before.cwd.trim() && input.cwd.trim())
      for (const ref of [...refsBefore, ...this.#refs]) this.#removedKeys.add(getForgeItemKey(ref));
    // Another composer shows the same draft, maybe in another tab, and there it was taken out.
    if (before && refsBefore === this.#refs) {
      const own = before.attachments.filter(({ kind }) => kind === "forge_issue" || kind === "forge_change_request");
      for (const key of this.#refs.map(getForgeItemKey))
        if (holds(own, key) && !holds(input.attachments, key)) this.#removedKeys.add(key);
    }

    const { isConnected, serverId, cwd, remoteUrl } = input;
    const canLook = isConnected && cwd.trim() !== "";
    const keys = canLook ? this.#refs.map(getForgeItemKey).filter((key) => !this.#isSettled(key)) : [];
    const wanted = JSON.stringify([canLook, serverId, cwd, remoteUrl, keys]);
    if (wanted === this.#wanted) return;
    this.#wanted = wanted;
    const isSamePlace = !isElsewhere && before?.remoteUrl === remoteUrl;
    const known = isSamePlace ? this.#lookups : new Map<string, Lookup>();
    // What was not found is looked up once more when the text names something else.
    const keep = (lookup: Lookup | undefined) =>
      lookup?.item === null && refsBefore !== this.#refs ? undefined : lookup;
    this.#lookups = new Map(
      keys.map((key) => [key, keep(known.get(key)) ?? { item: undefined, hasBegun: false, isAttached: false }]),
    );
    clearTimeout(this.#timer);
    if ([...this.#lookups.values()].some(({ hasBegun }) => !hasBegun))
      this.#timer = setTimeout(() => this.#lookUp(), LOOKUP_DELAY_MS);
    this.#attach();
  }

  /** For an attachment that a person has taken out. */
  markForgeAttachmentRemoved(attachment: ComposerAttachment): void {
    if (isForgeAttachment(attachment)) this.#removedKeys.add(getForgeItemKey(attachment.item));
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#lookups.clear();
    this.#wanted = "";
  }

  #readText({ text, remoteUrl, onChangeRequestDetected }: ForgeAutoAttachInput): void {
    const before = this.#refs.map(getForgeItemKey);
    const refs = extractForgeRefs(text, remoteUrl);
    if (refs.map(getForgeItemKey).join() === before.join()) return;
    this.#refs = refs;
    for (const ref of refs)
      if (ref.kind === "change_request" && !before.includes(getForgeItemKey(ref))) onChangeRequestDetected?.();
  }

  #isSettled(key: string): boolean {
    return this.#removedKeys.has(key) || holds(this.#input!.attachments, key);
  }

  #lookUp(): void {
    for (const [key, lookup] of this.#lookups) {
      if (lookup.hasBegun) continue;
      lookup.hasBegun = true;
      void this.#find(key).then((item) => {
        lookup.item = item;
        this.#attach();
      });
    }
  }

  /** What cannot be found is not worth a word: the address is in the text all the same. */
  async #find(key: string): Promise<ForgeSearchItem | null> {
    const query = key.slice(key.indexOf(":") + 1);
    const search = buildForgeSearchQueryOptions({ ...this.#input!, query, kinds: undefined, enabled: true });
    try {
      const { items } = await this.#queryClient.fetchQuery(fetchQueryOptions(search));
      return items.find((item) => getForgeItemKey(item) === key) ?? null;
    } catch {
      return null;
    }
  }

  /** As many as are known, up to the first that is not: they stand in the order of the text. */
  #attach(): void {
    for (const [key, lookup] of this.#lookups) {
      const { item, isAttached } = lookup;
      if (item === undefined) break;
      if (!item || isAttached || this.#isSettled(key)) continue;
      lookup.isAttached = true;
      const { setAttachments, onChangeRequestAdded } = this.#input!;
      setAttachments((current) =>
        this.#removedKeys.has(key) || isAttachmentSelectedForForgeItem(current, item)
          ? current
          : toggleForgeAttachment(current, item),
      );
      if (item.kind === "change_request") onChangeRequestAdded?.(item);
    }
    this.isResolving.setState(
      [...this.#lookups.values()].some(({ item }) => item === undefined),
      true,
    );
  }
}
