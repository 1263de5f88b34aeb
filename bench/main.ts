import { pageLoad } from "./page-load.ts";
import type { Row } from "./row.ts";

const measurements: (() => Row[] | Promise<Row[]>)[] = [pageLoad];

const rows: Row[] = [];
for (const measure of measurements) rows.push(...(await measure()));
console.table(
  rows.map(({ name, figure, bound }) => ({
    name,
    figure: Number(figure.toPrecision(3)),
    bound,
    held: figure <= bound ? "yes" : "NO",
  })),
);
