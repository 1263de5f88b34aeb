import { createContext, use, useMemo, useState, type ReactNode } from "react";

/** What the person has opened and closed in one view of a conversation, by row. */
export type RowMemory = Map<string, boolean>;

const RowMemoryContext = createContext<{ memory: RowMemory; rowId: string } | null>(null);

/** A row that is scrolled out of sight is not drawn any more. What was open in it is open again when it comes back. */
export function RowMemoryProvider({ children, ...row }: { memory: RowMemory; rowId: string; children: ReactNode }) {
  const { memory, rowId } = row;
  const value = useMemo(() => ({ memory, rowId }), [memory, rowId]);
  return <RowMemoryContext value={value}>{children}</RowMemoryContext>;
}

/** For a row within a row, which may have the same id: a run of tool calls has that of its first call. */
export function InnerRowMemory({ rowId, children }: { rowId: string; children: ReactNode }) {
  const row = use(RowMemoryContext);
  return row ? (
    <RowMemoryProvider memory={row.memory} rowId={`${row.rowId}/${rowId}`}>
      {children}
    </RowMemoryProvider>
  ) : (
    children
  );
}

/**
 * Whether this is open. It follows `isOpenByItself` until the person opens or closes it, which its row remembers where
 * there is a memory. A row can hold several things by their names.
 */
export function useRememberedOpen(isOpenByItself: boolean, name = ""): [boolean, (isOpen: boolean) => void] {
  const row = use(RowMemoryContext);
  const key = `${row?.rowId}:${name}`;
  const [chosen, setChosen] = useState(() => row?.memory.get(key));
  return [
    chosen ?? isOpenByItself,
    (next) => {
      row?.memory.set(key, next);
      setChosen(next);
    },
  ];
}
