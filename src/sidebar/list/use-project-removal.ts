/*
 * Asks the person, checks that the project's hosts are able to remove it, sends the removal, and
 * shows a toast if something went wrong. A ref guards the whole course against a second start,
 * while the state only tells the view that removal has begun. The list itself is not touched here.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { selectHostFeature } from "@/session/host-features";
import { sessionStore } from "@/session/session-store";
import { useToast } from "@/ui/overlays/toast";
import type { SidebarProject } from "../model/sidebar-projects";
import { getProjectRemoveReadiness, removeProjectFromHosts } from "./project-removal";

/** Takes a project off the lists of all its hosts. It goes from this one when they report that. */
export function useProjectRemoval(project: SidebarProject): { isRemoving: boolean; remove: () => void } {
  const { t } = useTranslation();
  const toast = useToast();
  const [isRemoving, setIsRemoving] = useState(false);
  /** True from when the person is asked. */
  const isUnderWay = useRef(false);

  // Gives back the message to show, or null when there is nothing to report: the person declined,
  // or the project was removed.
  async function askAndRemove(): Promise<string | null> {
    const isSure = await confirmDialog({
      title: t("sidebar.project.confirmations.removeTitle"),
      message: t("sidebar.project.confirmations.removeMessage", { projectName: project.projectName }),
      confirmLabel: t("sidebar.project.confirmations.removeConfirm"),
      cancelLabel: t("sidebar.project.confirmations.cancel"),
      destructive: true,
    });
    if (!isSure) return null;
    // Set only after the person has agreed, so nothing looks busy while the question is open.
    setIsRemoving(true);
    // A host may have been updated while the question was open.
    const sessions = sessionStore.getState();
    const readiness = getProjectRemoveReadiness(project, (serverId) =>
      selectHostFeature(sessions, serverId, "projectRemove"),
    );
    if (readiness.kind === "needs_host_update") return t("sidebar.project.toasts.updateHostToRemove");
    const { kind } = await removeProjectFromHosts(readiness.targets, (id) => getHostRuntimeStore().getClient(id));
    if (kind === "removed") return null;
    // A failure has its own text, and every other outcome but success is reported as a lost
    // connection.
    return t(`sidebar.project.toasts.${kind === "failed" ? "removeFailed" : "hostDisconnected"}`);
  }

  async function remove(): Promise<void> {
    // A ref and not the state, because a second call from the same render would still see the old
    // state.
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    try {
      const problem = await askAndRemove();
      if (problem !== null) toast.error(problem);
    } catch (error) {
      // An error without a message falls back to the general text, so the toast is not blank.
      toast.error(toErrorMessage(error) || t("sidebar.project.toasts.removeFailed"));
    }
    // Reached after success, refusal and error alike, since the catch ends there. Without it the
    // project could not be removed at a second try.
    isUnderWay.current = false;
    setIsRemoving(false);
  }
  return { isRemoving, remove: () => void remove() };
}
