/*
 * Renders the fetch hook against a fresh query client in each test and checks when it asks again,
 * what it shows while an answer is pending, and which options it rejects.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { keepWhatWasFoundIn, useFetchQuery } from "./use-server-data";

test("asks again whenever it is shown, until the data can no longer change", async () => {
  // These defaults would suppress a second fetch, so the test also shows that the hook's own
  // options win over them.
  const queryClient = new QueryClient({ defaultOptions: { queries: { refetchOnMount: false, staleTime: Infinity } } });
  const wrapper = ({ children }: { children: React.ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  );
  const queryFn = vi.fn<() => Promise<{ isFinal: boolean }>>();
  queryFn.mockResolvedValueOnce({ isFinal: false }).mockResolvedValue({ isFinal: true });
  const show = async (calls: number) => {
    const { result, unmount } = renderHook(
      () => useFetchQuery({ queryKey: ["a"], queryFn, dataShape: "value", immutableWhen: ({ isFinal }) => isFinal }),
      { wrapper },
    );
    // Waits for the call count together with the end of fetching, so the answer is cached before
    // the unmount.
    await waitFor(() => expect([result.current.isFetching, queryFn.mock.calls.length]).toEqual([false, calls]));
    unmount();
  };
  await show(1);
  await show(2);
  // The second answer was final, which makes its staleTime infinite: a third mount adds no call
  // and the count stays at 2.
  await show(2);
});

test("what was found last stays while another search runs, but not in another place", async () => {
  const queryClient = new QueryClient();
  const { result, rerender } = renderHook(
    ({ cwd, query }) =>
      useFetchQuery(
        {
          queryKey: ["search", "host", cwd, query],
          // The slow search never answers, so any data shown for it is the placeholder.
          queryFn: () => (query === "slow" ? new Promise<string>(() => {}) : `${cwd} ${query}`),
          placeholderData: keepWhatWasFoundIn("search", "host", cwd),
          dataShape: "value",
          staleTimeMs: 0,
        },
        queryClient,
      ),
    { initialProps: { cwd: "/a", query: "x" } },
  );
  await waitFor(() => expect(result.current.data).toBe("/a x"));
  rerender({ cwd: "/a", query: "slow" });
  expect(result.current.data).toBe("/a x");
  rerender({ cwd: "/b", query: "slow" });
  // The key now differs in its third part, "/b" instead of "/a", so the earlier find is dropped.
  expect(result.current.data).toBeUndefined();
});

test("refuses data that would never grow old", () => {
  const options = { queryKey: ["a"], dataShape: "list" as const, staleTimeMs: Infinity };
  const report = vi.spyOn(console, "error").mockReturnValue();
  // The check throws while rendering, before any query is made, so the options need no queryFn.
  expect(() => renderHook(() => useFetchQuery(options, new QueryClient()))).toThrow("finite staleTimeMs");
  report.mockRestore();
});
