/*
 * Offers two buttons that let a person pick an element in the page, either to annotate it or to
 * copy its picture. Both share `pick`, which waits for the choice, captures the element's area and
 * then opens the dialog or fills the clipboard. `purpose` says which pick is under way and drives
 * both buttons; `annotated` holds the result while the dialog is open. Attaching from the dialog
 * stores an attachment under the workspace's scope.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { copyPicture, copyText } from "@/device/clipboard";
import { persistImages } from "@/session/attachments/persist-images";
import { buildWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { IconButton } from "@/ui/controls/icon-button";
import { Camera, MessageSquareCode, X } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { AnnotateDialog } from "./annotate-dialog";
import { pickElement, stopPickingElement } from "./pick-element";
import { buildElementAttachment, formatElement, type PickedElement } from "./picked-element";
import { getResidentBrowserWebview } from "./resident-webviews";
import type { WebviewElement } from "./webview-element";

interface Props {
  browserId: string;
  isLoading: boolean;
  place: WorkspacePlace;
}

type Purpose = "annotate" | "screenshot";
interface Shown {
  element: PickedElement;
  /** As a data address. Null where the shell takes none. */
  picture: string | null;
}

async function show(view: WebviewElement, element: PickedElement): Promise<Shown> {
  // Where `capturePage` is absent the chain gives undefined, and so null here; the element is then
  // used without a picture.
  const picture = (await view.capturePage?.(element.area))?.toDataURL() ?? null;
  return { element, picture };
}

/** Let the person point at something in the page: to tell an agent about it, or to have its picture. */
export function ElementTools({ browserId, isLoading, place }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const [purpose, setPurpose] = useState<Purpose | null>(null);
  const [annotated, setAnnotated] = useState<Shown | null>(null);

  async function copy({ element, picture }: Shown): Promise<void> {
    // Without a picture the element's description is copied as text. Rejections are handled here,
    // so that `pick` does not also report them as a failed selection.
    await (picture ? copyPicture(picture) : copyText(formatElement(element))).then(
      () =>
        toast.show(
          t(picture ? "workspace.browser.controls.screenshotCopied" : "workspace.browser.controls.elementCopied"),
        ),
      (error: unknown) => {
        console.warn("[Browser] The clipboard did not take the element", error);
        toast.error(t("workspace.browser.controls.screenshotFailed"));
      },
    );
  }

  async function pick(next: Purpose): Promise<void> {
    const view = getResidentBrowserWebview(browserId);
    if (!view) return;
    // A second press cancels. It returns before the try, so clearing `purpose` is left to the
    // first call's finally.
    if (purpose) return stopPickingElement(view).catch(() => {}); // The page is gone, and the choice with it.
    setPurpose(next);
    try {
      const element = await pickElement(view);
      // Nothing was chosen; the finally below still ends the picking state.
      if (!element) return;
      const shown = await show(view, element);
      if (next === "annotate") setAnnotated(shown);
      else await copy(shown);
    } catch (error) {
      console.warn("[Browser] No element could be picked", error);
      toast.error(t("workspace.browser.controls.selectorFailed"));
    } finally {
      setPurpose(null);
    }
  }

  async function attach(comment: string): Promise<void> {
    if (!annotated) return;
    const { element, picture } = annotated;
    const images = picture
      ? await persistImages([{ source: { kind: "data_url", dataUrl: picture }, fileName: "element.png" }])
      : [];
    const scopeKey = buildWorkspaceAttachmentScopeKey({ ...place, cwd: "" });
    // Without a picture `images` is empty, and the attachment gets undefined for its image.
    const attachment = buildElementAttachment(element, comment, images[0]);
    workspaceAttachmentsStore.getState().addWorkspaceAttachment({ scopeKey, attachment });
    // Closes the dialog last, so a failure while saving the picture leaves it open with its
    // element.
    setAnnotated(null);
  }

  // While annotating, that button shows X and cancels, and the other is disabled. Loading disables
  // them just when no pick runs, so a pick can still be cancelled if the page starts to load.
  const button = (own: Purpose, icon: typeof Camera, label: string) => (
    <IconButton
      icon={purpose === own ? X : icon}
      label={
        purpose === own
          ? t("workspace.browser.controls.cancelSelector")
          : isLoading
            ? t("workspace.browser.controls.selectorLoading")
            : label
      }
      active={purpose === own}
      disabled={purpose === null ? isLoading : purpose !== own}
      onPress={() => void pick(own)}
    />
  );
  return (
    <>
      {button("annotate", MessageSquareCode, t("workspace.browser.controls.annotateElement"))}
      {button("screenshot", Camera, t("workspace.browser.controls.screenshotElement"))}
      <AnnotateDialog element={annotated?.element ?? null} onClose={() => setAnnotated(null)} onAttach={attach} />
    </>
  );
}
