// The person who holds the phone: what a visit can do, and what it sees.
const { roots, findPath, isText, getText, fire } = phone;
const fail = (sentence) => {
  throw new Error(sentence);
};
const wait = (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Texts are found by a part of them, all else by its whole name. */
const says = (words) => (node) =>
  isText(node) ? getText(node).includes(words) : [node.props.accessibilityLabel, node.props.testID].includes(words);

/** It counts its looks and not the time: on a busy machine the phone can stand still for seconds. */
async function lookUntil(isThere, seconds, complaint) {
  for (let looks = seconds * 20; !isThere(); looks -= 1) {
    if (looks <= 0) fail(complaint);
    await wait(50);
  }
}

/** Waits until the screen says this. */
const until = (words, seconds = 10) => lookUntil(() => findPath(says(words)), seconds, `"${words}" did not appear.`);

const untilGone = (words, seconds = 10) => lookUntil(() => !findPath(says(words)), seconds, `"${words}" stays.`);

/** As a screen reader does it. */
async function press(words) {
  const path = findPath(says(words)) ?? fail(`Nothing says "${words}".`);
  const button = path.findLast(({ props }) => props.onClick) ?? fail(`"${words}" cannot be pressed.`);
  fire(button, "topClick", { target: button.tag });
  await wait(50);
}

/** Draws a list by the finger, until its content stands so far up. Without a layout it has no end. */
async function scroll(words, y) {
  const list = findPath(says(words))?.at(-1) ?? fail(`No list is called "${words}".`);
  const { layout } = phone;
  const contentSize = { width: layout.width, height: y + layout.height };
  const event = { contentOffset: { x: 0, y }, contentSize, layoutMeasurement: layout, zoomScale: 1, target: list.tag };
  for (const step of ["topScrollBeginDrag", "topScroll", "topScrollEndDrag"]) fire(list, step, event);
  await wait(50);
}

let changeCount = 0;
async function type(words, text) {
  const isField = (node) => node.name.includes("TextInput") && says(words)(node);
  const field = findPath(isField)?.at(-1) ?? fail(`No field is called "${words}".`);
  fire(field, "topFocus", { target: field.tag });
  fire(field, "topChange", { target: field.tag, text, eventCount: ++changeCount });
  await wait(50);
}

const quote = (words) => (typeof words === "string" ? JSON.stringify(words) : undefined);

function toLines(node, depth = 0) {
  const { accessibilityLabel: label, accessibilityRole: role, testID, placeholder, text } = node.props;
  const isRead = isText(node);
  const parts = isRead
    ? [quote(getText(node)), testID && `#${testID}`]
    : [role, quote(label), testID && `#${testID}`, quote(placeholder), quote(text)];
  const said = parts.filter(Boolean).join(" ");
  const line = isRead || label || testID || placeholder ? ["  ".repeat(depth) + said] : [];
  return isRead ? line : [...line, ...node.children.flatMap((child) => toLines(child, depth + line.length))];
}

/** Prints the screen: what can be read, what has a name, and what can be typed into. */
function show() {
  const lines = [...roots.values()].flat().flatMap((node) => toLines(node));
  phone.write("screen", ["", ...lines].join("\n"));
}

/** Holds the camera at a code, for long enough that it is seen more than once. */
async function scan(data) {
  for (let times = 0; times < 3; times += 1) {
    const camera = findPath(({ name }) => name.includes("ExpoCamera"))?.at(-1);
    if (!camera && times > 0) return; // The app has seen enough.
    if (!camera) fail("The camera is off.");
    fire(camera, "topBarcodeScanned", { type: "qr", data, target: camera.tag });
    await wait(50);
  }
}

/** Copies a text, in whatever app. */
const copy = (text) => globalThis.expo.modules.ExpoClipboard.setStringAsync(text);

const openLink = (url) => phone.emit("url", { url });

/** Waits for a question of the system's own kind; `phone.answer` presses the button with these words. */
const untilAsked = (seconds = 10) => lookUntil(() => phone.answer, seconds, "Nothing was asked.");

/** Android's back key. A window that the system has opened for the app hears it in the app's place. */
async function goBack() {
  const modal = findPath(({ name }) => name.includes("ModalHostView"))?.at(-1);
  if (modal) fire(modal, "topRequestClose", { target: modal.tag });
  else phone.emit("hardwareBackPress");
  await wait(200);
}

Object.assign(phone, { wait, until, untilGone, untilAsked, press, scroll, type, scan, show, copy, openLink, goBack });
