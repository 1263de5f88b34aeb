// What a phone hears, sees and keeps as files. The files lie in the world outside.
const { modules, NativeModule, SharedObject } = globalThis.expo;
const module = (members) => Object.assign(new NativeModule(), members);
const disk = (work, ...args) => phone.ask("disk", work, ...args);
const granted = { granted: true, status: "granted", canAskAgain: true, expires: "never" };

class Entry extends SharedObject {
  constructor(uri) {
    super();
    this.uri = uri.replace(/\/$/, "");
  }
  validatePath() {}
  get exists() {
    return disk("exists", this.uri);
  }
  delete() {
    disk("delete", this.uri);
  }
}
class FileSystemDirectory extends Entry {
  create() {
    disk("makeFolder", this.uri);
  }
  listAsRecords() {
    return disk("list", this.uri);
  }
}
class FileSystemFile extends Entry {
  get size() {
    return disk("size", this.uri);
  }
  get type() {
    return "";
  }
  async write(content, { encoding = "utf8" } = {}) {
    disk("write", this.uri, typeof content === "string" ? content : [...content], encoding);
  }
  async base64() {
    return disk("read", this.uri, "base64");
  }
  async bytes() {
    return Uint8Array.from(disk("read", this.uri, null));
  }
  async copy(target) {
    disk("copy", this.uri, target.uri);
  }
}

const dot = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
function putFile(name, ...content) {
  const file = new FileSystemFile(`file:///phone/${name}`);
  void file.write(...content);
  return file;
}

modules.FileSystem = module({
  FileSystemDirectory,
  FileSystemFile,
  FileSystemUploadTask: SharedObject,
  FileSystemDownloadTask: SharedObject,
  FileSystemWatcher: SharedObject,
  cacheDirectory: "file:///phone/cache/",
  documentDirectory: "file:///phone/documents/",
  bundleDirectory: "file:///phone/app/",
  // The person chooses the same each time.
  pickFileAsync: async () => [putFile("files/notes.txt", "Remember the milk")],
});
modules.ExpoCamera = module({
  getCameraPermissionsAsync: async () => ({ ...granted, granted: false, status: "undetermined" }),
  requestCameraPermissionsAsync: async () => granted,
});
modules.ExponentImagePicker = module({
  getMediaLibraryPermissionsAsync: async () => granted,
  requestMediaLibraryPermissionsAsync: async () => granted,
  getPendingResultAsync: async () => null,
  launchImageLibraryAsync: async () => {
    const { uri } = putFile("photos/cat.png", dot, { encoding: "base64" });
    return { canceled: false, assets: [{ uri, width: 1, height: 1, mimeType: "image/png", fileName: "cat.png" }] };
  },
});
Object.assign(modules.ExpoClipboard, {
  hasImageAsync: async () => true,
  getImageAsync: async () => ({ data: `data:image/png;base64,${dot}`, size: { width: 1, height: 1 } }),
});

/** Phones have a rate of their own, whatever is asked of them. */
const RATE = 24_000;
let open = null;
class AudioStream extends SharedObject {
  async start() {
    open = this;
    phone.write("native", "the microphone opens");
  }
  stop() {
    if (open === this) phone.write("native", "the microphone closes");
    open = null;
  }
}
class AudioPlayer extends SharedObject {
  replace() {}
  setPlaybackRate() {}
  play() {
    phone.soon(() => this.emit("playbackStatusUpdate", { didJustFinish: true }));
  }
  remove() {}
}
class AudioRecorder extends SharedObject {
  async prepareToRecordAsync() {}
}
modules.ExpoAudio = module({
  AudioStream,
  AudioPlayer,
  AudioRecorder,
  AudioPlaylist: SharedObject,
  setAudioModeAsync: async () => {},
  requestRecordingPermissionsAsync: async () => granted,
});

/** In the language of tones. Fails while the microphone is closed. */
phone.say = async (words) => {
  if (!open) throw new Error("Nobody listens.");
  const samples = Float32Array.from(phone.ask("speak", words, RATE), (sample) => sample / 32_768);
  for (let at = 0; at < samples.length; at += RATE / 10) {
    const data = samples.slice(at, at + RATE / 10).buffer;
    open.emit("audioStreamBuffer", { data, sampleRate: RATE, channels: 1 });
    await phone.wait(5);
  }
};
