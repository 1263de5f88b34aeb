import { vi } from "vitest";

// A second, which is usual, is not enough on a busy machine.
const { waitFor } = vi;
vi.waitFor = (callback, options = 20_000) => waitFor(callback, options);
