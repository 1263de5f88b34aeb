import { Kind, parse, type FragmentDefinitionNode, type SelectionSetNode } from "graphql";

/**
 * What GitHub charges for a query, by its published rule: each list takes one request for each thing that it hangs from, a
 * hundred requests are a point, and a query costs at least one.
 */
export function countPoints(query: string): number {
  const { definitions } = parse(query);
  const fragments = new Map(
    definitions
      .filter((each): each is FragmentDefinitionNode => each.kind === Kind.FRAGMENT_DEFINITION)
      .map((each) => [each.name.value, each.selectionSet]),
  );
  let requests = 0;
  const walk = ({ selections }: SelectionSetNode, parents: number): void => {
    for (const selection of selections) {
      if (selection.kind === Kind.FRAGMENT_SPREAD) {
        walk(fragments.get(selection.name.value)!, parents);
        continue;
      }
      if (!selection.selectionSet) continue;
      const sizes = selection.kind === Kind.FIELD ? (selection.arguments ?? []) : [];
      const size = sizes.find(({ name }) => name.value === "first" || name.value === "last")?.value;
      const length = size && (size.kind === Kind.INT ? Number(size.value) : 50);
      if (length) requests += parents;
      walk(selection.selectionSet, length ? parents * length : parents);
    }
  };
  for (const each of definitions) if (each.kind === Kind.OPERATION_DEFINITION) walk(each.selectionSet, 1);
  return Math.max(1, Math.round(requests / 100));
}
