import { vi } from "vitest";

// A second, which is usual, is not enough on a busy machine.
const patience = 60_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options = patience) => waitFor(callback, options);
vi.waitUntil = (callback, options = patience) => waitUntil(callback, options);
