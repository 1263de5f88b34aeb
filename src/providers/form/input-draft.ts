import { createStore, type StoreApi } from "zustand/vanilla";
import { createAfterPaintPublication } from "@/base/after-paint-publication";
import { Listeners } from "@/base/listeners";
import { getIsAppVisible, subscribeAppVisible } from "@/device/app-visibility";
import { isWeb } from "@/device/platform";
import type { UserComposerAttachment } from "@/session/composer-attachment";
import { EMPTY_DRAFT, type DraftInput, type DraftLifecycle } from "@/session/drafts/draft-record";
import type { DraftStore } from "@/session/drafts/draft-store";
import { joinTexts } from "@/session/drafts/join-texts";
import { writeTypedTexts } from "@/session/drafts/move-draft";

type Attachments = readonly UserComposerAttachment[];

/** A text that the field takes over. Each new key is one such replacement, be it of the same text. */
export interface DraftTextReplacement {
  key: string;
  text: string;
}

/** What a composer draws anew for. Typing is no part of it. */
interface InputDraftState {
  textReplacement: DraftTextReplacement;
  /** What the device keeps of the draft has been read. */
  isHydrated: boolean;
}

/** White space counts too. */
export function hasDraftContent({ text, attachments }: DraftInput): boolean {
  return text !== "" || attachments.length > 0;
}

/**
 * Keeps the field of one composer and its draft alike. What is typed reaches the draft after it is on the screen; what
 * changes the draft from elsewhere, such as another tab, reaches the field as a replacement.
 */
export class InputDraft {
  readonly state: StoreApi<InputDraftState>;
  /** The text as the person sees it. Listeners hear of it once it is in the draft. */
  readonly textSource = {
    getSnapshot: (): string => this.#text,
    subscribe: (listener: () => void): (() => void) => this.#listeners.add(listener),
  };

  readonly #drafts: StoreApi<DraftStore>;
  readonly #draftKey: string;
  readonly #listeners = new Listeners();
  readonly #publication = createAfterPaintPublication<void>(() => this.#write());
  readonly #hydrated: Promise<void>;
  #isHydrated = false;
  /** Something was typed that is not in the draft yet. */
  #isWaiting = false;
  #text: string;
  /** The draft's text as it was last seen or written here. */
  #seen: string;
  #replacements = 0;

  constructor(drafts: StoreApi<DraftStore>, draftKey: string) {
    this.#drafts = drafts;
    this.#draftKey = draftKey;
    const text = this.#readStored();
    this.#text = text;
    this.#seen = text;
    this.state = createStore(() => ({ textReplacement: { key: `${draftKey}:0`, text }, isHydrated: false }));
    this.#hydrated = drafts
      .getState()
      .hydrateDraftInput({ draftKey })
      .then(() => this.#hydrate(text));
  }

  /** Follows the draft for as long as the composer is there. Gives back what ends it. */
  open(): () => void {
    const stopFollowing = this.#drafts.subscribe(() => this.#follow());
    const stopWatching = subscribeAppVisible(() => {
      // No frame comes any more, and the page may never run again.
      if (getIsAppVisible() || !this.#isWaiting) return;
      this.#publication.flush();
      void this.#drafts.getState().flush();
    });
    const stopWriting = writeTypedTexts.add(() => this.#publication.flush());
    this.#follow();
    return () => {
      stopWriting();
      stopFollowing();
      stopWatching();
      this.#publication.flush();
    };
  }

  editText = (text: string): void => {
    this.#text = text;
    this.#isWaiting = true;
    if (isWeb && text) return this.#publication.stage();
    // What the field has given up is in another place by now, and must not be in both.
    this.#publication.cancel();
    this.#write();
  };

  replaceText = (text: string): void => {
    this.#publication.cancel();
    this.#isWaiting = false;
    this.#seen = text;
    this.#drafts.getState().editDraftText({ draftKey: this.#draftKey, text });
    this.#show(text);
  };

  setAttachments = (next: Attachments | ((current: Attachments) => Attachments)): void => {
    if (!this.#isHydrated) return void this.#hydrated.then(() => this.setAttachments(next));
    const { getDraftInput, saveDraftInput, clearDraftInput } = this.#drafts.getState();
    const { text, attachments: current } = getDraftInput(this.#draftKey) ?? EMPTY_DRAFT;
    const attachments = typeof next === "function" ? next(current) : next;
    if (attachments === current) return;
    const draft = { text, attachments };
    if (hasDraftContent(draft)) saveDraftInput({ draftKey: this.#draftKey, draft });
    else clearDraftInput({ draftKey: this.#draftKey, lifecycle: "abandoned" });
  };

  /** Empties the draft. The field is the caller's: something new may stand there already. */
  clear = (lifecycle: Exclude<DraftLifecycle, "active">): void => {
    this.#publication.cancel();
    this.#isWaiting = false;
    this.#text = "";
    this.#seen = "";
    this.#drafts.getState().clearDraftInput({ draftKey: this.#draftKey, lifecycle });
    this.#listeners.call();
  };

  #readStored(): string {
    return this.#drafts.getState().getDraftInput(this.#draftKey)?.text ?? "";
  }

  #write(): void {
    // Before the stored draft has been read, writing would replace it unseen.
    if (!this.#isHydrated) return;
    this.#isWaiting = false;
    this.#seen = this.#text;
    this.#drafts.getState().editDraftText({ draftKey: this.#draftKey, text: this.#text });
    this.#listeners.call();
  }

  /** Who was quicker than the device has typed behind a draft that was not there yet. */
  #hydrate(before: string): void {
    this.#isHydrated = true;
    const kept = this.#readStored();
    if (this.#isWaiting && kept !== before) this.replaceText(kept + this.#text);
    else if (this.#isWaiting) this.#write();
    else this.#follow();
    this.state.setState({ isHydrated: true });
  }

  #follow(): void {
    if (!this.#isHydrated) return;
    const text = this.#readStored();
    const seen = this.#seen;
    this.#seen = text;
    if (!this.#isWaiting) {
      if (text !== this.#text) this.#show(text);
    } else if (text !== seen) {
      // The text was changed elsewhere while the person types on: an unsent message came back, or another tab has
      // written.
      this.replaceText(joinTexts(seen, text, this.#text));
    }
  }

  #show(text: string): void {
    this.#text = text;
    this.#replacements += 1;
    this.state.setState({ textReplacement: { key: `${this.#draftKey}:${this.#replacements}`, text } });
    this.#listeners.call();
  }
}
