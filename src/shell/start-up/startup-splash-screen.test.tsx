/*
 * Renders the splash with a failed start, follows the log from the desktop bridge to the
 * clipboard, then clears the error and expects the plain splash again.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import "@/i18n/i18n";
import { ToastApiProvider } from "@/ui/overlays/toast";
import { StartupSplashScreen } from "./startup-splash-screen";

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this function by then.
 */
const copyText = vi.hoisted(() => vi.fn<(text: string) => Promise<void>>(async () => {}));
vi.mock("@/device/clipboard", () => ({ copyText }));

const toast = { show() {}, copied() {}, error() {} };
/**
 * Answers every desktop command alike; here that is the request for the daemon's log.
 */
const invoke = async () => ({ logPath: "/log", contents: "token=abc" });

test("a failed start shows why, and copies the log without its secrets", async () => {
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const retry = vi.fn<() => void>();
  const splash = (splashError: string | null) => (
    <QueryClientProvider client={new QueryClient()}>
      <ToastApiProvider api={toast}>
        <StartupSplashScreen bootstrapState={{ splashError, retry }} />
      </ToastApiProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(splash("port in use"));
  // Awaited, since the error screen comes through a dynamic import and the log through a query.
  expect(await screen.findByText("port in use")).toBeTruthy();
  expect(await screen.findByText("token=abc")).toBeTruthy();
  fireEvent.click(screen.getByText("Copy logs"));
  expect(copyText).toHaveBeenCalledWith("/log\n\ntoken=[redacted]");
  fireEvent.click(screen.getByText("Retry"));
  expect(retry).toHaveBeenCalledOnce();
  // Null means no failure; an empty string would still show the error screen.
  rerender(splash(null));
  expect(screen.getByTestId("startup-splash")).toBeTruthy();
  vi.unstubAllGlobals();
});
