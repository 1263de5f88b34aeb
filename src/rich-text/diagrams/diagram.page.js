/* global mermaid */
/**
 * Draws diagrams in a frame of its own, which has neither network nor storage. What it draws comes from strangers, so
 * the drawing is shown as an image: whatever is in it, an image runs no script, loads nothing and follows no link.
 */
{
  /** The app gives a diagram within a text no more height than this. */
  const PREVIEW_HEIGHT = 480;
  const MAX_ZOOM = 8;

  const themes = {
    light: { theme: "default" },
    dark: {
      theme: "dark",
      // As it comes, notes are as bright as in the light theme.
      themeVariables: { noteBkgColor: "#434645", noteBorderColor: "#595b5b", noteTextColor: "#fafafa" },
    },
  };

  const phone = window.ReactNativeWebView;
  const post = (message) => {
    const text = JSON.stringify(message);
    if (phone) phone.postMessage(text);
    else window.parent.postMessage(text, "*");
  };

  /** What was asked for and is drawn, with the diagram's own size. */
  let drawn = null;
  /** Where the user has moved the diagram to. */
  let view = null;

  const fit = (height) => Math.min(1, window.innerWidth / drawn.width, height / drawn.height);

  /** All of the diagram, in the middle. */
  const wholeView = () => {
    const scale = fit(window.innerHeight);
    return {
      scale,
      x: (window.innerWidth - drawn.width * scale) / 2,
      y: (window.innerHeight - drawn.height * scale) / 2,
    };
  };

  const place = () => {
    const { scale, x, y } = view ?? wholeView();
    drawn.image.style.width = `${drawn.width * scale}px`;
    drawn.image.style.transform = `translate(${x}px, ${y}px)`;
  };

  const report = () => {
    drawn.scale = fit(PREVIEW_HEIGHT);
    const { revision, source, colorScheme, width, height, scale } = drawn;
    post({ type: "rendered", revision, source, colorScheme, width: width * scale, height: height * scale });
  };

  const receive = async (request) => {
    try {
      mermaid.initialize({
        startOnLoad: false,
        securityLevel: "strict",
        htmlLabels: false,
        ...themes[request.colorScheme],
      });
      const { svg, width, height } = await mermaid.render("diagram", request.source);
      const image = new Image();
      image.draggable = false;
      image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
      await image.decode();
      drawn = { ...request, image, width, height };
      place();
      document.body.replaceChildren(image);
      report();
    } catch {
      post({ type: "renderError", revision: request.revision });
    }
  };

  const move = (x, y) => {
    const before = view ?? wholeView();
    view = { ...before, x: before.x + x, y: before.y + y };
    place();
  };

  /** The point stays where it is. */
  const zoom = (factor, x, y) => {
    const before = view ?? wholeView();
    const scale = Math.max(wholeView().scale / 2, Math.min(MAX_ZOOM, before.scale * factor));
    const ratio = scale / before.scale;
    view = { scale, x: x - (x - before.x) * ratio, y: y - (y - before.y) * ratio };
    place();
  };

  const fingers = new Map();
  const listeners = {
    resize() {
      place();
      // In a narrower text the diagram is lower too.
      if (!drawn.interactive && drawn.scale !== fit(PREVIEW_HEIGHT)) report();
    },
    pointerdown(event) {
      fingers.set(event.pointerId, event);
    },
    pointermove(event) {
      const before = fingers.get(event.pointerId);
      if (!before) return;
      // A menu of the browser's keeps the end of a press to itself.
      if (event.buttons === 0) return void fingers.delete(event.pointerId);
      fingers.set(event.pointerId, event);
      const other = [...fingers.values()].find(({ pointerId }) => pointerId !== event.pointerId);
      if (!other) return move(event.clientX - before.clientX, event.clientY - before.clientY);
      const distance = ({ clientX, clientY }) => Math.hypot(clientX - other.clientX, clientY - other.clientY);
      zoom(distance(event) / distance(before), other.clientX, other.clientY);
    },
    pointerup: (event) => fingers.delete(event.pointerId),
    pointercancel: (event) => fingers.delete(event.pointerId),
    // Leaves the focus, and with it Escape, to the app.
    mousedown: (event) => event.preventDefault(),
    wheel: (event) => zoom(Math.exp(-event.deltaY / 300), event.clientX, event.clientY),
    dblclick() {
      view = null;
      place();
    },
  };
  for (const [name, listener] of Object.entries(listeners))
    window.addEventListener(name, (event) => {
      if (drawn) listener(event);
    });

  Object.assign(window, { __RUVAK_MERMAID_RUNTIME_RECEIVE__: receive });
  if (!phone)
    window.addEventListener("message", ({ source, data }) => {
      if (source === window.parent) void receive(JSON.parse(data));
    });
  document.addEventListener("DOMContentLoaded", () => post({ type: "bridgeReady" }));
}
