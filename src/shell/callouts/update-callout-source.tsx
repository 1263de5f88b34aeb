import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useDesktopAppUpdater } from "@/chrome/app-updates/use-desktop-app-updater";
import { openChangelog } from "@/chrome/changelog/changelog-store";
import { getSidebarCalloutStore } from "@/ui/callouts/sidebar-callout-store";
import { Gift } from "@/ui/icons";
import { useStableEvent } from "@/ui/use-stable-event";
import {
  describeUpdateCalloutBody,
  resolveUpdateCalloutDescriptor,
  type UpdateCalloutAction,
} from "./update-callout-descriptor";

const CHECK_INTERVAL_MS = 30 * 60_000;

/** Looks for updates of the desktop app now and then, and has the sidebar say what there is to say of them. */
export function UpdateCalloutSource() {
  const { t } = useTranslation();
  const { isDesktopApp, status, isInstalling, availableUpdate, errorMessage, checkForUpdates, installUpdate } =
    useDesktopAppUpdater();

  useEffect(() => {
    if (!isDesktopApp) return;
    const timer = setInterval(() => void checkForUpdates({ silent: true, intent: "automatic" }), CHECK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isDesktopApp, checkForUpdates]);

  const act = useStableEvent((role: UpdateCalloutAction["role"]) => {
    if (role === "changelog") openChangelog();
    else void (role === "install" ? installUpdate() : checkForUpdates());
  });

  useEffect(() => {
    const update = { isDesktopApp, status, isInstalling, availableUpdate, errorMessage, t };
    const descriptor = resolveUpdateCalloutDescriptor(update);
    if (!descriptor) return;
    const { body, showGiftIcon, actions, ...callout } = descriptor;
    return getSidebarCalloutStore()
      .getState()
      .show({
        ...callout,
        paragraphs: describeUpdateCalloutBody(body, t),
        ...(showGiftIcon && { icon: Gift }),
        actions: actions.map(({ role, ...action }) => ({ ...action, onPress: () => act(role) })),
      });
  }, [isDesktopApp, status, isInstalling, availableUpdate, errorMessage, t, act]);
  return null;
}
