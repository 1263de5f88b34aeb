/*
 * Checks which forge the hook reports as resolved. The answer is put into the query cache under
 * the key of the same server and directory, so the first render already has data.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { checkoutPrStatusQueryKey } from "@/replica/server-data/query-keys";
import { useCheckoutPrStatusQuery } from "./use-checkout-pr-status";

// Without a remote the host still names a forge, here "github", but resolvedForge must be null.
test.each([
  ["authenticated", "gitlab", "gitlab"],
  ["no_remote", "github", null],
])("of a host that answers %s and %s, the forge is %s", (authState, forge, resolvedForge) => {
  const place = { serverId: "s", cwd: "/w" };
  const queryClient = new QueryClient();
  queryClient.setQueryData(checkoutPrStatusQueryKey(place.serverId, place.cwd), { authState, forge });
  const { result } = renderHook(() => useCheckoutPrStatusQuery(place), {
    wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>,
  });
  expect(result.current.resolvedForge).toBe(resolvedForge);
});
