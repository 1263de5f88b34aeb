/*
 * Renders fenced blocks through the app's Markdown component: diagrams, one diagram that streams
 * in, one that can be edited, and code in many languages. Two tables of samples supply the text,
 * and their keys serve as React keys. Whatever the source, the text passes through `Fence`, which
 * adds the theme's style and says whether the block is finished.
 */
import { useState } from "react";
import { useUnistyles } from "react-native-unistyles";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { MarkdownFenceBlock } from "@/rich-text/markdown/markdown-fence-block";
import { Exhibit, StreamedText } from "./_layout";

/**
 * The key is passed on as the fence's info string, so it has to be a language name and not a mere
 * title. Inside these template literals a backtick, a `${` and a backslash must be escaped to
 * reach the sample as they are: `\\n` arrives as a backslash and an n, not as a line break.
 * Without the escape, `${name}` would be evaluated here.
 */
const code: Record<string, string> = {
  tsx: `/** Shows who is there. */
export function Greeting({ name = "Ada", count }: Props) {
  const title = useMemo(() => \`Hello, \${name}!\\n\`, [name]);
  return count > 1_000 ? <Text style={styles.title}>{title}</Text> : null;
}`,
  python: `@dataclass
class Host:
    """One machine."""
    name: str = "laptop"

    async def connect(self, retries: int = 3) -> None:
        for _ in range(retries):  # until it answers
            await self.open(f"wss://{self.name}", timeout=2.5)`,
  rust: `#[derive(Debug)]
enum State<'a> { Idle, Running { agent: &'a str, since: u64 } }

fn main() {
    let state = State::Running { agent: "ada", since: 0x2A };
    println!("{state:?}");
}`,
  go: `func (h *Host) Serve(ctx context.Context) error {
	for event := range h.events {
		if event.Kind == nil { continue }
		log.Printf("%s: %d", event.Name, len(event.Payload))
	}
	return ctx.Err()
}`,
  json: `{ "name": "ruvak", "private": true, "ports": [6767, null], "ratio": 1.5e3 }`,
  yaml: `jobs:
  test: &defaults
    runs-on: [linux, "mac os"]
    steps: # in this order
      - run: npm test
        timeout: 30`,
  html: `<!doctype html>
<main class="page" data-count=3>
  <style>.page > a:hover { color: #fa0; margin: 0 2px }</style>
  <script>document.title = "Hello" + 1</script>
  <a href="https://example.com">A &amp; B</a>
</main>`,
  css: `@media (width > 600px) {
  .page::before { content: "→"; color: var(--accent, #fa0); margin: 0 2px !important }
}`,
  svelte: `<script lang="ts">let count: number = 0;</script>
{#if count > 3}<button on:click={() => count++}>{count} times</button>{/if}`,
  astro: `---
const { title }: Props = Astro.props;
---
<h1 class="title">{title}</h1>`,
  xml: `<?xml version="1.0"?>
<manifest package="app"><!-- once --><uses name="camera" /></manifest>`,
  java: `@Override public List<String> names() { return hosts.stream().map(Host::name).toList(); }`,
  cpp: `#include <vector>
template <typename T> auto sum(const std::vector<T>& all) -> T { T s = 0; for (auto x : all) s += x; return s; }`,
  php: `function greet(string $name): string { return "Hello, {$name}" . PHP_EOL; }`,
  swift: `struct Host: Codable { let name: String; var port = 6767 }
func connect(to host: Host) async throws { print("Open \\(host.name)") } // soon`,
  dart: `class Host { final String name; Host(this.name); Future<void> open() async => print('Open $name'); }`,
  csharp: `public record Host(string Name, int Port = 6767) { public async Task OpenAsync() => await Connect($"{Name}"); }`,
  nix: `{ pkgs ? import <nixpkgs> {} }: pkgs.mkShell { packages = [ pkgs.nodejs ]; name = "ruvak"; }`,
  elixir: `defmodule Host do
  def open(%{name: name}) when is_binary(name), do: {:ok, "open #{name}"}
end`,
  markdown: `# Hello *there*
- one \`code\` and [a link](https://example.com)
> **Quoted**`,
  sh: `npm start -- --port 6767   # a comment`,
};

/**
 * The streaming exhibit looks up "flowchart" by name; if that key were renamed, it would stream
 * the word "undefined". "tall" is generated: fourteen lines, the last leading from step 13 to step
 * 14, make fifteen boxes in a column. "failing" leaves a bracket open on purpose, to show what
 * becomes of a source that cannot be parsed.
 */
const diagrams: Record<string, string> = {
  flowchart: `flowchart LR
  phone[Phone] --> relay((Relay)) --> host[Host]
  browser[Browser] -->|direct| host
  host --> agent{Agent runs?}
  agent -->|yes| stream[Stream its words]
  agent -->|no| idle[Wait]`,
  sequence: `sequenceDiagram
  participant U as User
  participant R as Ruvak
  participant H as Host
  U->>R: Send a prompt
  R->>H: create_agent_request
  H-->>R: agent_stream
  Note over R,H: word by word
  R-->>U: Show it`,
  tall: `flowchart TD
${Array.from({ length: 14 }, (_, step) => `  s${step}[Step ${step}] --> s${step + 1}[Step ${step + 1}]`).join("\n")}`,
  state: `stateDiagram-v2
  [*] --> Idle
  Idle --> Running: prompt
  Running --> Idle: done
  Running --> Failed: error
  Failed --> [*]`,
  failing: `flowchart LR
  here --> is --> [a mistake`,
};

/**
 * Each change of the text goes straight to the diagram, and as a complete block, since no phase is
 * given. Half-typed sources therefore reach the renderer too. The state starts the field and feeds
 * the fence, so the two agree from the first render.
 */
function OwnDiagram() {
  const [source, setSource] = useState('pie\n  "Yes": 3\n  "No": 1');
  return (
    <>
      <FormTextInput
        multiline
        numberOfLines={4}
        accessibilityLabel="Diagram source"
        initialValue={source}
        onChangeText={setSource}
      />
      <Fence info="mermaid">{source}</Fence>
    </>
  );
}

interface FenceProps {
  info?: string;
  phase?: "streaming" | "complete";
  /**
   * A plain string and not nodes, because it is handed on as the block's `code`.
   */
  children: string;
}

/**
 * Stands in for the part of a Markdown renderer that would supply the style and the phase. A block
 * counts as complete unless the caller says otherwise.
 */
function Fence({ info, phase = "complete", children }: FenceProps) {
  // Read through the hook, so a change of theme renders the block again with new colors.
  const { colors, spacing, borderRadius, fontFamily, text } = useUnistyles().theme;
  // The preset comes last, so it overrides the properties above wherever both set one.
  const style = {
    backgroundColor: colors.surface2,
    color: colors.foreground,
    padding: spacing[3],
    borderRadius: borderRadius.md,
    borderWidth: 1,
    borderColor: colors.border,
    fontFamily: fontFamily.mono,
    ...text.code,
  };
  // A finished block gets a closing line break, so `a` is passed as `a\n`. While streaming, the
  // text goes through untouched, as its last line may still be growing.
  return (
    <MarkdownFenceBlock
      code={phase === "complete" ? `${children}\n` : children}
      info={info}
      phase={phase}
      textStyle={style}
    />
  );
}

/**
 * Object entries keep the order in which the tables are written, so moving a sample there moves it
 * on the page. The streaming exhibit switches the phase when `StreamedText` reports that the text
 * is complete.
 */
export default function RichTextPage() {
  return (
    <>
      <Exhibit title="Diagrams">
        {Object.entries(diagrams).map(([name, text]) => (
          <Fence key={name} info="mermaid">
            {text}
          </Fence>
        ))}
      </Exhibit>
      <Exhibit title="A diagram that streams in">
        <StreamedText text={`${diagrams["flowchart"]}\n`}>
          {(shown, isComplete) => (
            <Fence info="mermaid" phase={isComplete ? "complete" : "streaming"}>
              {shown}
            </Fence>
          )}
        </StreamedText>
      </Exhibit>
      <Exhibit title="A diagram of your own">
        <OwnDiagram />
      </Exhibit>
      <Exhibit title="Code">
        {Object.entries(code).map(([language, text]) => (
          <Fence key={language} info={language}>
            {text}
          </Fence>
        ))}
      </Exhibit>
    </>
  );
}
