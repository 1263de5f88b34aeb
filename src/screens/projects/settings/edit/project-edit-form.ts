/**
 * Holds the edit of a project's name and icon as plain values, apart from any view. Each change
 * makes new inputs from the old ones and clears the error, so a message goes away once the person
 * does something about it. The inputs are then compared with the snapshot, which gives both what
 * the form shows and the submission, where a part that did not change is undefined.
 */
export interface ProjectEditSnapshot {
  projectName: string;
  /** Null while the project has its automatic name. */
  projectCustomName: string | null;
  hasCustomIcon: boolean;
  currentIconDataUri: string | null;
}

export interface PickedProjectImage {
  fileName: string;
  mimeType: string;
  /** In base64. */
  data: string;
}

export type ProjectIconEdit =
  | { type: "automatic" }
  | { type: "upload"; data: string }
  /** Of a picture or of a web site. */
  | { type: "url"; url: string };

export interface ProjectEditSubmission {
  rename?: { customName: string | null };
  icon?: ProjectIconEdit;
}

export interface ProjectEditFormError {
  /** The field that it is about. */
  scope: "name" | "icon";
  message: string;
}

/** What a person has typed and chosen. The last choice of an icon counts, and those before it are kept. */
export interface ProjectEditInputs {
  name: string;
  url: string;
  image: PickedProjectImage | null;
  iconMode: "unchanged" | "automatic" | "upload" | "url";
  error: ProjectEditFormError | null;
}

export const startProjectEdit = ({ projectCustomName }: ProjectEditSnapshot): ProjectEditInputs => ({
  name: projectCustomName ?? "",
  url: "",
  image: null,
  iconMode: "unchanged",
  error: null,
});

export const setName = (inputs: ProjectEditInputs, name: string): ProjectEditInputs => ({
  ...inputs,
  name,
  error: null,
});

export function setImageUrl(inputs: ProjectEditInputs, url: string): ProjectEditInputs {
  // An emptied address falls back to the picture that was picked before it: pick a file, type "a",
  // delete it, and the mode goes "upload", "url", "upload".
  const iconMode = url.trim() ? "url" : inputs.image ? "upload" : "unchanged";
  return { ...inputs, url, iconMode, error: null };
}

export const setPickedImage = (inputs: ProjectEditInputs, image: PickedProjectImage): ProjectEditInputs => ({
  ...inputs,
  image,
  iconMode: "upload",
  error: null,
});

/**
 * Picture and address are dropped too, so that typing an address and emptying it again can't bring
 * back the old picture. A project without an icon of its own has nothing to undo, so nothing is
 * sent for it.
 */
export const takeAutomaticIcon = (
  inputs: ProjectEditInputs,
  { hasCustomIcon }: ProjectEditSnapshot,
): ProjectEditInputs => ({
  ...inputs,
  image: null,
  url: "",
  iconMode: hasCustomIcon ? "automatic" : "unchanged",
  error: null,
});

/** What the form shows, and what it would send. */
export function deriveProjectEdit(inputs: ProjectEditInputs, snapshot: ProjectEditSnapshot) {
  const { iconMode, image } = inputs;
  const customName = inputs.name.trim() || null;
  // A blank name counts as null, so it is a change only for a project that has a custom name. The
  // object is there even when it holds null, and that is what lets such a rename be submitted.
  const rename = customName === snapshot.projectCustomName ? undefined : { customName };
  const icon = deriveIconEdit(inputs);
  const picked = iconMode === "upload" ? image : null;
  // An address is not loaded before saving, so the preview stays on the current icon while one is
  // typed.
  const shown = picked ? `data:${picked.mimeType};base64,${picked.data}` : snapshot.currentIconDataUri;
  return {
    previewDataUri: iconMode === "automatic" ? null : shown,
    pickedFileName: picked?.fileName,
    canUseAutomatic: icon ? icon.type !== "automatic" : snapshot.hasCustomIcon,
    canSubmit: Boolean(rename ?? icon),
    submission: { rename, icon } satisfies ProjectEditSubmission,
  };
}

function deriveIconEdit({ iconMode, image, url }: ProjectEditInputs): ProjectIconEdit | undefined {
  if (iconMode === "automatic") return { type: "automatic" };
  if (iconMode === "upload" && image) return { type: "upload", data: image.data };
  return iconMode === "url" ? { type: "url", url: url.trim() } : undefined;
}
