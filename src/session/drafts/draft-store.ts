import { createStore, type StoreApi } from "zustand/vanilla";
import type { KeyValueStore } from "@/base/key-value-store";
import { Port } from "@/base/port";
import { subscribeAppVisible } from "@/device/app-visibility";
import { lastingStore } from "@/device/lasting-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { persistAttachmentFromDataUrl, persistAttachmentFromFileUri } from "../attachments/attachment-store.ts";
import { deleteUnusedImages, registerImageUses } from "../attachments/image-uses.ts";
import { withEntry } from "../preserve-identity.ts";
import { appendWorkspaceFileAttachment, type WorkspaceFileAttachment } from "../workspace-file-attachment.ts";
import {
  EMPTY_DRAFT,
  editDraftRecordText,
  collectActiveAttachmentIds,
  createDraftRecord,
  toDraftInputIfReady,
  type DraftInput,
  type DraftLifecycle,
  type DraftRecord,
  type Drafts,
} from "./draft-record.ts";
import { keepDrafts } from "./keep-drafts.ts";
import type { StoreLegacyImage } from "./stored-drafts.ts";
import { DRAFTS_KEY, readTextMoves, type EmptiedDraft } from "./text-moves.ts";

/** Cleaning is not urgent, and by then what was just sent is where it belongs. */
const CLEANING_DELAY_MS = 5000;

export interface DraftStore {
  drafts: Drafts;
  /** Counts the files that were put into a draft from elsewhere: its composer takes the focus each time. */
  attachmentFocusRequestByDraftKey: ReadonlyMap<string, number>;
  getDraftInput: (draftKey: string) => DraftInput | undefined;
  /** Waits for what the device keeps. */
  hydrateDraftInput: (draft: { draftKey: string }) => Promise<DraftInput | undefined>;
  /** What the device keeps has been read. */
  isRead: () => boolean;
  /** `returned` are the ids of messages whose text it has got back. */
  saveDraftInput: (draft: { draftKey: string; draft: DraftInput; returned?: readonly string[] }) => void;
  /** Only changes the text, which happens with each letter. */
  editDraftText: (draft: { draftKey: string; text: string }) => void;
  clearDraftInput: (draft: { draftKey: string; lifecycle?: Exclude<DraftLifecycle, "active"> }) => void;
  attachWorkspaceFile: (draft: { draftKey: string; attachment: WorkspaceFileAttachment }) => Promise<void>;
  /** Writes what is not written yet, and takes over what other tabs wrote. Never fails. */
  flush: () => Promise<void>;
  /** To be called when another tab has written. */
  takeOver: () => Promise<void>;
}

export interface DraftStoreOptions {
  storage: KeyValueStore;
  storeLegacyImage: StoreLegacyImage;
  /** Tells which texts had been sent from their drafts when the app ended. */
  readEmptied?: () => Promise<readonly EmptiedDraft[]>;
  /** Called when drafts may have given up images, and only while all stored drafts are known. */
  deleteUnusedImages: () => Promise<void>;
  /** Called when something could not be written, and not again until writing has worked. */
  onUnkept?: () => void;
}

/** All that is typed and not sent. */
export function createDraftStore(options: DraftStoreOptions): StoreApi<DraftStore> {
  const store = createStore<DraftStore>()((set, get) => {
    const change = (draftKey: string, revise: (record: DraftRecord | undefined) => DraftRecord) =>
      set(({ drafts }) => ({ drafts: withEntry(drafts, draftKey, revise(drafts.get(draftKey))) }));
    return {
      drafts: new Map(),
      attachmentFocusRequestByDraftKey: new Map(),
      getDraftInput: (draftKey) => toDraftInputIfReady(get().drafts.get(draftKey)),
      async hydrateDraftInput({ draftKey }) {
        await kept.ready;
        return get().getDraftInput(draftKey);
      },
      isRead: () => kept.isRead(),
      saveDraftInput({ draftKey, draft, returned }) {
        change(draftKey, (record) => createDraftRecord(record, draft, "active", returned));
        cleanSoon();
      },
      editDraftText: ({ draftKey, text }) => change(draftKey, (record) => editDraftRecordText(record, text)),
      clearDraftInput({ draftKey, lifecycle = "abandoned" }) {
        const record = get().drafts.get(draftKey);
        // Until the stored drafts have been read, there may be one that this store doesn't know.
        if (record ? record.lifecycle !== "active" : kept.isRead()) return;
        change(draftKey, () => createDraftRecord(record, EMPTY_DRAFT, lifecycle));
        cleanSoon();
      },
      async attachWorkspaceFile({ draftKey, attachment }) {
        await kept.ready;
        change(draftKey, (record) => {
          const { text, attachments } = toDraftInputIfReady(record) ?? EMPTY_DRAFT;
          return createDraftRecord(record, {
            text,
            attachments: appendWorkspaceFileAttachment(attachments, attachment),
          });
        });
        set(({ attachmentFocusRequestByDraftKey: requests }) => ({
          attachmentFocusRequestByDraftKey: withEntry(requests, draftKey, (requests.get(draftKey) ?? 0) + 1),
        }));
      },
      flush: () => kept.flush(),
      takeOver: () => kept.flushAlone(),
    };
  });
  const kept = keepDrafts(store, options);

  let isCleaningDue = false;
  function cleanSoon(): void {
    if (isCleaningDue) return;
    isCleaningDue = true;
    setTimeout(() => {
      isCleaningDue = false;
      clean().catch((error: unknown) => console.warn("[DraftStore] Attachment garbage collection failed", error));
    }, CLEANING_DELAY_MS);
  }
  async function clean(): Promise<void> {
    // Fails when the stored drafts cannot be read: whose images are unused is unknown then.
    await kept.exchange();
    await options.deleteUnusedImages();
  }
  cleanSoon();
  return store;
}

/** Called when what is typed could not be stored, and will be gone with the app. */
export const draftsUnkept = new Port<() => void>();

let store: StoreApi<DraftStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getDraftStore(): StoreApi<DraftStore> {
  if (store) return store;
  const created = createDraftStore({
    storage: lastingStore,
    storeLegacyImage: ({ uri, mimeType }) =>
      uri.startsWith("data:")
        ? persistAttachmentFromDataUrl({ dataUrl: uri, mimeType })
        : persistAttachmentFromFileUri({ uri, mimeType }),
    deleteUnusedImages,
    readEmptied: async () => (await readTextMoves(lastingStore)).emptied,
    onUnkept: () => draftsUnkept.whenConnected((tell) => tell()),
  });
  store = created;
  const flush = () => void created.getState().flush();
  registerImageUses(() => collectActiveAttachmentIds(created.getState().drafts));
  subscribeStoredByOtherTabs(DRAFTS_KEY, () => void created.getState().takeOver());
  // A page that is left may never run again, and one that was asleep has heard nothing of the others.
  subscribeAppVisible(flush);
  return created;
}

/** Before something else gives up what has just gone into a draft. */
export async function flushDraftPersistStorage(): Promise<void> {
  await store?.getState().flush();
}
