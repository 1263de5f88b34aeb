/*
 * Shows a small screen under the provider, saves another language in the settings and waits until
 * the text on the screen has changed.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen } from "@testing-library/react";
import { useTranslation } from "react-i18next";
import { expect, test, vi } from "vitest";
import { queryClient } from "@/base/query-client";
import { i18n } from "@/i18n/i18n";
import { I18nProvider } from "./i18n-provider";
import { appSettingsStore } from "./settings/app-settings";

function Screen() {
  const { t } = useTranslation();
  return <>{t("common.back")}</>;
}

test("screens follow the language that is chosen, without being drawn during another's drawing", async () => {
  // React reports an update of one component during the rendering of another through
  // console.error, so a silent console shows that the switch waited until rendering was over.
  const log = vi.spyOn(console, "error");
  i18n.addResourceBundle("fr", "translation", { common: { back: "Retour" } });
  render(
    <QueryClientProvider client={queryClient}>
      <I18nProvider>
        <Screen />
      </I18nProvider>
    </QueryClientProvider>,
  );
  await screen.findByText("Back");
  await act(() => appSettingsStore.save({ language: "fr" }));
  await screen.findByText("Retour");
  expect(log).not.toHaveBeenCalled();
});
