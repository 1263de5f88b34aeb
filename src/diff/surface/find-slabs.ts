export interface DiffSlab {
  index: number;
  top: number;
  height: number;
}

const LEAST_HEIGHT = 768;

/**
 * The bands of a file's lines that have a picture while the view is between this place and half a view farther: those in
 * view, and half a view around them.
 */
export function findSlabs(bodyHeight: number, viewTop: number, viewHeight: number): DiffSlab[] {
  const slabHeight = Math.max(LEAST_HEIGHT, viewHeight);
  const slabs: DiffSlab[] = [];
  const first = Math.max(0, Math.floor((viewTop - viewHeight / 2) / slabHeight));
  for (let index = first; ; index += 1) {
    const top = index * slabHeight;
    if (top >= bodyHeight || top >= viewTop + viewHeight * 2) return slabs;
    slabs.push({ index, top, height: Math.min(slabHeight, bodyHeight - top) });
  }
}
