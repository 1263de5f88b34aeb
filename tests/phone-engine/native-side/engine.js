// What a phone gives its JavaScript engine: time, tasks, a console, and a line to the world outside, which `visit-phone.ts` plays.
const hostSetTimeout = setTimeout;
const [requestMark, answerPath] = hermescli.getScriptArgs();
const decoder = new TextDecoder();

/** Asks the world outside, and waits for its answer. */
function ask(question, ...args) {
  print(requestMark + JSON.stringify([question, ...args]));
  const answer = JSON.parse(decoder.decode(hermescli.loadFile(answerPath)));
  if (answer.error !== undefined) throw new Error(answer.error);
  return answer.value;
}

const startedAt = Date.now();
const now = () => Date.now() - startedAt;

const tasks = [];
const timers = new Map();
const listeners = new Map();
/** These no phone has: they belong to other apps, or to earlier days. */
const missed = new Set([
  "AsyncLocalStorage",
  "AsyncSQLiteDBStorage",
  "BlobModule",
  "EXDevLauncher",
  "ExpoGo",
  "ExpoUpdates",
  "FrameRateLogger",
  "NativeModulesProxy",
  "NativeUnimoduleProxy",
  "PlatformLocalStorage",
  "RNC_AsyncSQLiteDBStorage",
  "RNEdgeToEdge",
  "SoundManager",
]);
let lastTimer = 0;

/** A task that holds the thread for longer is told of. */
const LONG_MS = 100;
let busySince;

function addTimer(run, delay, interval) {
  timers.set(++lastTimer, { at: now() + Math.max(0, Number(delay) || 0), run, interval });
  return lastTimer;
}

function takeDueTimer() {
  let next;
  for (const [id, timer] of timers) if (!next || timer.at < next[1].at) next = [id, timer];
  if (!next || next[1].at > now()) return next;
  const [id, timer] = next;
  timer.at = Infinity; // It is in the queue, where it can still be cleared.
  tasks.push(() => {
    if (!timers.has(id)) return;
    if (timer.interval === undefined) timers.delete(id);
    else timer.at = now() + Math.max(1, timer.interval);
    timer.run();
  });
  return next;
}

/** One task a turn, so that the engine works off its promises in between. */
function turn() {
  if (busySince !== undefined && now() - busySince >= LONG_MS) write("long", `${now() - busySince} ms in one piece`);
  busySince = undefined;
  hostSetTimeout(turn);
  const next = takeDueTimer();
  const task = tasks.shift();
  if (task) {
    busySince = now();
    return runTask(task);
  }
  const wait = next ? Math.max(0, next[1].at - now()) : 1000;
  // Not a loop: the engine gives all its turns one variable.
  ask("wait", wait).forEach(([name, ...args]) => tasks.push(() => listeners.get(name)(...args)));
}

function runTask(task) {
  try {
    task();
  } catch (error) {
    write("fault", error);
  }
}

function write(level, ...values) {
  print(`[${level}] ${values.map(describe).join(" ")}`);
}

function describe(value) {
  if (value instanceof Error) return value.stack || String(value);
  if (typeof value !== "object" || value === null) return String(value);
  try {
    return JSON.stringify(value).slice(0, 2000);
  } catch {
    return String(value);
  }
}

const global = globalThis;
global.global = global;
global.window = global;
global.setTimeout = (run, delay, ...args) => addTimer(() => run(...args), delay);
global.setInterval = (run, delay, ...args) => addTimer(() => run(...args), delay, Number(delay) || 0);
global.clearTimeout = global.clearInterval = (id) => void timers.delete(id);
global.requestAnimationFrame = (run) => addTimer(() => run(now()), 16);
global.cancelAnimationFrame = global.clearTimeout;
delete global.setImmediate;
delete global.alert;
delete global.$262;
global.nativePerformanceNow = now;
global.nativeLoggingHook = (message, level) => write(["trace", "info", "warn", "error"][level], message);
delete global.console;

/** What outlives the app: a map that the world outside keeps. */
function openShelf(name) {
  const entries = new Map(ask("readShelf", name));
  const keep = () => ask("keepShelf", name, [...entries]);
  return {
    get: (key) => entries.get(key) ?? null,
    keys: () => [...entries.keys()],
    set(pairs) {
      for (const [key, value] of pairs) entries.set(key, value);
      keep();
    },
    delete(keys) {
      for (const key of keys) entries.delete(key);
      keep();
    },
  };
}

globalThis.phone = {
  ask,
  openShelf,
  now,
  write,
  /** Runs this soon, as a task of its own. */
  soon: (run) => void tasks.push(run),
  /** What to do when `visit-phone.ts` tells of this. */
  on: (name, listener) => void listeners.set(name, listener),
  /** Starts the app that has been loaded, lets a person visit it, and ends. */
  start(visit) {
    hostSetTimeout(turn);
    tasks.push(() =>
      phone.call("AppRegistry", "runApplication", "main", { rootTag: 11, initialProps: {}, fabric: true }),
    );
    visit()
      .catch((error) => {
        write("fault", error);
        phone.show();
      })
      .finally(() => ask("end"));
  },
  /** Tells of a native module that is asked for and not played, once. */
  miss(name) {
    if (!missed.has(name)) write("absent", name);
    missed.add(name);
    return null;
  },
};
