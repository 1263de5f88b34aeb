/** Without the item where the list has it, else with it at the end. */
export function toggleItem(list: readonly string[], item: string): readonly string[] {
  return list.includes(item) ? list.filter((other) => other !== item) : [...list, item];
}
