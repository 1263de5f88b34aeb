/** One measurement: a count or a ratio that holds on any machine. */
export interface Row {
  name: string;
  figure: number;
  /** The figure may reach this, and no more. */
  bound: number;
}
