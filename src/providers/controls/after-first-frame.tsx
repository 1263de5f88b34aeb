import { useEffect, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { isWeb } from "@/device/platform";
import { CenteredNotice } from "./model-browser/browser-notice-view";
import { SmallSpinner } from "./model-browser/browser-rows";

/** On a phone a long list would keep the sheet waiting in which it stands: it comes once the sheet has begun to move. */
export function AfterFirstFrame({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const [isReady, setReady] = useState(isWeb);
  useEffect(() => {
    if (isReady) return;
    const frame = requestAnimationFrame(() => setReady(true));
    return () => cancelAnimationFrame(frame);
  }, [isReady]);
  return isReady ? (
    children
  ) : (
    <CenteredNotice icon={<SmallSpinner />}>{t("modelSelector.loadingSelector")}</CenteredNotice>
  );
}
