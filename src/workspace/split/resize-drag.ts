import { MIN_SPLIT_SIZE } from "@/session/workspace-layout/split-shares";

interface Resizing {
  sizes: readonly number[];
  /** The border after this child moves. */
  index: number;
  /** By how much, as a share of the whole group. */
  deltaRatio: number;
  minSize?: number;
}

/** Two neighbours share what they had before; the others keep theirs. */
export function computeResizeHandleSizes({ sizes, index, deltaRatio, minSize = MIN_SPLIT_SIZE }: Resizing): number[] {
  const next = [...sizes];
  const [one, other] = [sizes[index], sizes[index + 1]];
  if (one === undefined || other === undefined) return next;
  const sum = one + other;
  if (sum <= 0) return next;
  const least = Math.min(minSize, sum / 2);
  const size = Math.min(Math.max(one + deltaRatio, least), sum - least);
  next[index] = size;
  next[index + 1] = sum - size;
  return next;
}

export interface ResizeHandleDrag {
  /** Always from where the drag began. */
  move: (deltaRatio: number) => void;
  finish: () => void;
}

/** Shows the sizes as the border moves, and keeps them when it is let go. */
export function startResizeHandleDrag({
  sizes,
  index,
  preview,
  commit,
}: Pick<Resizing, "sizes" | "index"> & {
  preview: (sizes: number[]) => void;
  commit: (sizes: number[]) => void;
}): ResizeHandleDrag {
  let last: number[] | undefined;
  return {
    move(deltaRatio) {
      last = computeResizeHandleSizes({ sizes, index, deltaRatio });
      preview(last);
    },
    finish() {
      const final = last;
      last = undefined;
      if (final) commit(final);
    },
  };
}
