/** An image of its own: the drawings refer to their parts by name, and the names repeat. */
export function FileIconView({ svg, size }: { svg: string; size: number }) {
  return (
    <img
      alt=""
      draggable={false}
      width={size}
      height={size}
      src={`data:image/svg+xml,${encodeURIComponent(svg)}`}
      style={{ flexShrink: 0 }}
    />
  );
}
