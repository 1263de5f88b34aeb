// The bundler makes a file for each set of screens that share some modules: well over a hundred, most of them tiny. On a
// slow line each costs a way to the daemon and back. What follows joins those that go together.
const { dirname } = require("node:path");

// What reads this configuration has loaded the bundler already, and with it the planner as it was. So the bundler is
// loaded anew.
const planner = require.resolve("@expo/metro-config/build/serializer/chunking/computeBitSetChunks");
const folder = dirname(require.resolve("@expo/metro-config/package.json"));
const entry = require.resolve("expo/metro-config");
for (const path of Object.keys(require.cache))
  if (path.startsWith(folder) || path === entry) delete require.cache[path];
const plans = require(planner);

/** Every page has it soon after its first drawing, so it may as well bring what others need too. */
const everywhere = "src/shell/beside-the-screens.ts";
/**
 * Every page fetches the code of this screen in the end, but may begin with another screen. Large pieces that this one
 * needs stay apart, so that the first screen does not wait for them.
 */
const workspace = "src/routes/h/[serverId]/workspace/[workspaceId]/index.tsx";
const LARGE = 60_000;
// Under another name they would be joined with nothing, and pages would only be slower.
for (const file of [everywhere, workspace]) require.resolve(`../${file}`);

const sizeOf = ({ modules }) =>
  [...modules].reduce(
    (sum, { output }) => sum + output.reduce((all, { data }) => all + (data.code?.length ?? 0), 0),
    0,
  );

function joinChunks({ entryPoints, chunks, dependentEntriesByModule, ...plan }) {
  const bitOf = (file) => {
    const index = entryPoints.findIndex(({ module }) => module.path.split("\\").join("/").endsWith(file));
    return index < 0 ? 0n : 1n << BigInt(index);
  };
  const [everywhereBit, workspaceBit] = [everywhere, workspace].map(bitOf);
  const joined = new Map();
  for (const chunk of chunks) {
    const owners = chunk.ownerEntries;
    const isShared = (owners & (owners - 1n)) !== 0n;
    let place = owners;
    if (owners & everywhereBit) place = everywhereBit;
    else if (owners & workspaceBit && isShared && sizeOf(chunk) < LARGE) place = "workspace";
    const together = joined.get(place) ?? { ownerEntries: 0n, modules: new Set() };
    joined.set(place, together);
    together.ownerEntries = typeof place === "bigint" ? place : together.ownerEntries | owners;
    for (const module of chunk.modules) together.modules.add(module);
  }
  const requiredChunksByEntryPath = new Map(entryPoints.map(({ module }) => [module.path, []]));
  for (const chunk of joined.values()) {
    let requiredBy = 0n;
    for (const module of chunk.modules) requiredBy |= dependentEntriesByModule.get(module);
    for (const index of plans.bitIndices(requiredBy))
      requiredChunksByEntryPath.get(entryPoints[index].module.path).push(chunk);
  }
  return { ...plan, entryPoints, dependentEntriesByModule, chunks: [...joined.values()], requiredChunksByEntryPath };
}

require.cache[planner].exports = {
  ...plans,
  computeBitSetChunkPlan: (...args) => joinChunks(plans.computeBitSetChunkPlan(...args)),
};
module.exports = require(entry);
