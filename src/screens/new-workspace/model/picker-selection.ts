import { NEW_WORKSPACE_PICKER_ATTACHMENT_OWNER, type UserComposerAttachment } from "@/session/composer-attachment";
import type { RefPickerItem } from "./starting-ref";

export interface PickerSelectionState {
  /** Where it was chosen: a number names another change request in another repository. */
  place: string;
  selectedItem: RefPickerItem | null;
  /** The next change request that the message names becomes the choice. */
  allowAutoPrSelection: boolean;
}

export const initialPickerSelectionState: PickerSelectionState = {
  place: "",
  selectedItem: null,
  allowAutoPrSelection: false,
};

export type PickerSelectionEvent =
  | { type: "pr-detected" }
  | { type: "pr-added" | "picker-selected"; item: RefPickerItem; place: string }
  | { type: "target-changed" };

/** A choice in the picker holds until the message names a change request anew. */
export function reducePickerSelection(state: PickerSelectionState, event: PickerSelectionEvent): PickerSelectionState {
  if (event.type === "target-changed") return initialPickerSelectionState;
  if (event.type === "pr-detected") return { ...state, allowAutoPrSelection: true };
  if (event.type === "pr-added" && !state.allowAutoPrSelection) return state;
  return { selectedItem: event.item, place: event.place, allowAutoPrSelection: false };
}

type Attachments = readonly UserComposerAttachment[];

const isPullRequest = ({ kind }: UserComposerAttachment) => kind === "forge_change_request" || kind === "github_pr";
const isPickersOwn = (attachment: UserComposerAttachment) =>
  attachment.kind === "github_pr" && attachment.owner === NEW_WORKSPACE_PICKER_ATTACHMENT_OWNER;

/** The message carries the chosen change request, once. */
export function syncPickerPrAttachment(attachments: Attachments, item: RefPickerItem): Attachments {
  const others = attachments.filter((attachment) => !isPickersOwn(attachment));
  if (item.kind !== "github-pr" || item.item.kind !== "change_request") return others;
  const { number } = item.item;
  const isThere = others.some(
    (attachment) =>
      (attachment.kind === "forge_change_request" || attachment.kind === "github_pr") &&
      attachment.item.number === number,
  );
  if (isThere) return others;
  return [...others, { kind: "github_pr", item: item.item, owner: NEW_WORKSPACE_PICKER_ATTACHMENT_OWNER }];
}

/** Pull requests belong to the repository that was chosen before. */
export function withoutPullRequests(attachments: Attachments): Attachments {
  return attachments.filter((attachment) => !isPullRequest(attachment));
}
