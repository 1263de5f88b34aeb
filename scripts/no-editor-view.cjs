/**
 * Stands in for the editor's view where there is no page. The grammars' library sets up folding, brackets and highlighting
 * for it as soon as it is loaded; none of that is ever shown.
 */
const nothing = new Proxy(function nothing() {}, {
  get: (_target, key) => (key === "then" || typeof key === "symbol" ? undefined : nothing),
  apply: () => nothing,
  construct: () => nothing,
});

module.exports = nothing;
