/*
 * Lays out the small interface controls side by side, in their variants, sizes and states, for
 * comparison by eye. The page component itself is stateless; the settings, the switches and the
 * segmented controls are separate components because they need state that answers to input. Most
 * of the remaining exhibits are plain props, some of them generated by mapping over the lists of
 * variants and sizes below. Values typed or chosen live in React state and are gone once the page
 * unmounts.
 */
import { useState } from "react";
import { StyleSheet } from "react-native-unistyles";
import { HostErrorsBanner } from "@/chrome/host-errors-banner";
import { Alert, type AlertVariant } from "@/ui/controls/alert";
import { AgentStatusDot } from "@/ui/controls/agent-status-dot";
import { Button, type ButtonVariant } from "@/ui/controls/button";
import type { ControlSize } from "@/ui/controls/control-geometry";
import { ExternalLink } from "@/ui/controls/external-link";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { IconButton } from "@/ui/controls/icon-button";
import { ScrollableCodeSurface } from "@/ui/controls/scrollable-code-surface";
import { SegmentedControl } from "@/ui/controls/segmented-control";
import { StatusBadge } from "@/ui/controls/status-badge";
import { Switch } from "@/ui/controls/switch";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { iconByExtension } from "@/ui/file-icons/icon-by-extension";
import { MaterialFileIcon } from "@/ui/file-icons/material-file-icon";
import { findHighlightRanges } from "@/ui/highlighted-text/highlight-ranges";
import { HighlightedText } from "@/ui/highlighted-text/highlighted-text";
import { CodeXml, Eye, Rocket } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { ListRow } from "@/ui/row/list-row";
import { SettingsAction } from "@/ui/settings-rows/settings-action";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsDraftInput } from "@/ui/settings-rows/settings-draft-input";
import { SettingsInput } from "@/ui/settings-rows/settings-input";
import { SettingsGroup, SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { SettingsTextAreaCard } from "@/ui/settings-rows/settings-text-area";
import { Exhibit, Row } from "./_layout";

/**
 * Crossed with sizes this gives 5 × 4 = 20 buttons, one row for each variant. The type rejects a
 * name that doesn't exist but says nothing about one left out, so a new variant has to be added by
 * hand to appear.
 */
const variants: ButtonVariant[] = ["default", "secondary", "outline", "ghost", "destructive"];
/**
 * Used for the buttons and again for the alerts that have a description and no title, so a change
 * here shows in both exhibits.
 */
const sizes: ControlSize[] = ["xs", "sm", "md", "lg"];
const alerts: AlertVariant[] = ["default", "info", "success", "warning", "error"];

/**
 * The line breaks of the template literal are part of the text: a short line, an empty one and a
 * line long enough to need sideways scrolling. It contains no substitutions, so it is shown as
 * written and never run.
 */
const code = `const host = await connect("ws://127.0.0.1:6767/ws");

for await (const event of host.events()) console.log(event.kind, event.payload, "a long line that scrolls sideways and never wraps");`;

/**
 * The rows differ in who holds the value. The switch, the select and the script are driven by
 * state here, the history row commits a finished draft, and the name input drops what is typed and
 * shows its error whatever the text. The null between two rows is what a condition that isn't met
 * would leave, so the card has to cope with an empty child.
 */
function Settings() {
  const [on, setOn] = useState(true);
  const [speed, setSpeed] = useState("normal");
  // Kept as text, since parse returns text. It turns an empty draft into null and passes the rest
  // on unchanged: "250" stays "250", and "0" stays "0" because a non-empty string is truthy. As a
  // number, 0 would become null.
  const [lines, setLines] = useState("1000");
  const [script, setScript] = useState("npm ci");
  return (
    <SettingsGroup title="Appearance" info="How everything looks, on this device only.">
      <SettingsSection
        title="Motion"
        info="What moves."
        trailing={<ExternalLink href="https://example.com" label="Read more" tooltip="Opens in the browser" />}
      >
        <SettingsCard>
          <SettingsSwitch
            label="Animate"
            labelAccessory={<StatusBadge label="new" variant="success" />}
            hint="Panels slide rather than jump."
            value={on}
            onValueChange={setOn}
          />
          {null}
          <SettingsSelect
            label="Speed"
            value={speed}
            options={[
              { value: "slow", label: "Slow" },
              { value: "normal", label: "Normal" },
              { value: "fast", label: "Fast" },
            ]}
            onValueChange={setSpeed}
          />
          <SettingsInput
            label="A name with a rather long label"
            error="This name is taken."
            placeholder="Name"
            onChangeText={() => {}}
          />
          <SettingsDraftInput
            isNumber
            unit="lines"
            label="History"
            hint={`Kept: ${lines}`}
            value={lines}
            parse={(text) => text || null}
            onCommit={setLines}
          />
          <SettingsAction
            label="Everything"
            hint="As it was at first."
            actionLabel="Reset"
            onPress={() => {
              // Repeats the starting values given to useState above, so the two places must change
              // together. The switch and the speed aren't part of the reset and keep what was
              // chosen.
              setLines("1000");
              // React batches this with the update before it, so both fields return to their start
              // in a single render.
              setScript("npm ci");
            }}
          />
        </SettingsCard>
        <SettingsTextAreaCard
          accessibilityLabel="Script"
          placeholder="One command a line"
          value={script}
          onChangeText={setScript}
        />
      </SettingsSection>
    </SettingsGroup>
  );
}

/**
 * The first two switches are views of one boolean, the second inverted both when reading and when
 * writing. With on true the second shows off; turning it on passes true, stores false, and the
 * first goes off. The last two have fixed values and no handler.
 */
function Switches() {
  const [on, setOn] = useState(true);
  return (
    <Row>
      <Switch value={on} onValueChange={setOn} accessibilityLabel="First" />
      <Switch value={!on} onValueChange={(value) => setOn(!value)} accessibilityLabel="Second" />
      <Switch value disabled accessibilityLabel="On for good" />
      <Switch value={false} disabled accessibilityLabel="Off for good" />
    </Row>
  );
}

/**
 * The const assertion keeps each value as a literal, from which SegmentedControls derives the type
 * of its state; without it that type would widen to string. The last option is disabled and has no
 * icon.
 */
const modes = [
  { value: "preview", label: "Preview", icon: Eye },
  { value: "source", label: "Source", icon: CodeXml },
  { value: "blame", label: "Not now", disabled: true },
] as const;

function SegmentedControls() {
  // One state for all four controls, so a press in one moves the others too. The last control
  // hides its labels and takes just the first two options, since the third has no icon to show in
  // place of its label.
  const [mode, setMode] = useState<(typeof modes)[number]["value"]>("preview");
  return (
    <Row>
      {(["xs", "sm", "md"] as const).map((size) => (
        <SegmentedControl key={size} options={modes} value={mode} size={size} onValueChange={setMode} />
      ))}
      <SegmentedControl options={modes.slice(0, 2)} value={mode} size="xs" hideLabels onValueChange={setMode} />
    </Row>
  );
}

/**
 * The buttons in the last row cover what the grid doesn't: loading, disabled, and an icon without
 * text, which needs an accessibilityLabel to have a name for screen readers. The idle dots differ
 * from each other in one prop apiece, so their differences can be told apart.
 */
export default function ControlsPage() {
  // The ranges are found in a text and then applied to it, so findHighlightRanges and
  // HighlightedText must get the same string. The query has "tset" where the text has "tests", to
  // show how a swapped pair of letters is treated. The file icons follow the keys of
  // iconByExtension, so a new extension appears by itself: "ts" would be drawn for "file.ts". The
  // added empty extension gives "file.", a name that ends in its dot.
  return (
    <>
      <Exhibit title="Buttons">
        {variants.map((variant) => (
          <Row key={variant}>
            {sizes.map((size) => (
              <Button key={size} variant={variant} size={size} leftIcon={Rocket}>
                {variant}
              </Button>
            ))}
          </Row>
        ))}
        <Row>
          <Button loading leftIcon={Rocket}>
            loading
          </Button>
          <Button disabled>disabled</Button>
          <Button size="sm" leftIcon={Rocket} accessibilityLabel="Launch" />
        </Row>
      </Exhibit>
      <Exhibit title="Icon buttons and rows">
        <Row>
          <IconButton icon={Rocket} label="Launch" />
          <IconButton icon={Rocket} label="Launched" active />
          <IconButton icon={Rocket} label="Not yet" disabled />
          <IconButton icon={Rocket} label="Small" size="small" />
          <IconButton icon={Rocket} label="For a finger" size="small" compact />
        </Row>
        <ListRow label="A row" description="with a few words" hovers onPress={() => {}} />
        <ListRow label="Where the keyboard is" active onPress={() => {}} />
        <ListRow label="Not now" disabled onPress={() => {}} />
      </Exhibit>
      <Exhibit title="Switches">
        <Switches />
      </Exhibit>
      <Exhibit title="A few options">
        <SegmentedControls />
      </Exhibit>
      <Exhibit title="Fields">
        <Field label="Name" hint="As others see it.">
          <FormTextInput placeholder="Ada" />
        </Field>
        <Field label="Address" error="No host answers there." trailing={<Button size="xs">Search</Button>}>
          <FormTextInput size="sm" initialValue="ws://127.0.0.1" />
        </Field>
        <Field label="Note">
          <FormTextInput multiline numberOfLines={3} initialValue="Disabled" editable={false} />
        </Field>
      </Exhibit>
      <Exhibit title="Settings">
        <Settings />
      </Exhibit>
      <Exhibit title="What was found, and what was not">
        <HighlightedText
          text="Fix the parser of past tests"
          ranges={findHighlightRanges("fix parser tset", "Fix the parser of past tests")}
          style={styles.found}
        />
        <HostErrorsBanner
          errors={[{ serverId: "studio" }, { serverId: "laptop" }]}
          describe={({ serverId }) => `${serverId}: Could not load history`}
        />
      </Exhibit>
      <Exhibit title="Alerts">
        {alerts.map((variant) => (
          <Alert key={variant} variant={variant} title={`The ${variant} title`} description="And what it is about.">
            <Button size="sm" variant="outline">
              Retry
            </Button>
          </Alert>
        ))}
        {sizes.map((size) => (
          <Alert key={size} size={size} variant="warning" description={`A description alone, size ${size}.`} />
        ))}
      </Exhibit>
      <Exhibit title="Badges and dots">
        <Row>
          <StatusBadge label="muted" />
          <StatusBadge label="success" variant="success" />
          <StatusBadge label="warning" variant="warning" />
          <StatusBadge label="error" variant="error" leading={<AgentStatusDot status="error" />} />
          <AgentStatusDot status="running" />
          <AgentStatusDot status="idle" requiresAttention />
          <AgentStatusDot status="idle" pendingPermissionCount={1} />
          <AgentStatusDot status="idle" showInactive />
          <DiffStat additions={1234} deletions={0} />
          <Shortcut keys={["mod", "shift", "k"]} />
          <Shortcut chord={[["mod", "k"], ["Enter"]]} />
        </Row>
      </Exhibit>
      <Exhibit title="File icons">
        <Row>
          {["", ...iconByExtension.keys()].map((extension) => (
            <MaterialFileIcon key={extension} fileName={`file.${extension}`} size={20} />
          ))}
        </Row>
      </Exhibit>
      <Exhibit title="Code surface">
        <ScrollableCodeSurface maxHeight={200}>{code}</ScrollableCodeSurface>
      </Exhibit>
    </>
  );
}

/**
 * The spread comes last, so a color inside text.body would win over the one set here.
 */
const styles = StyleSheet.create(({ colors, text }) => ({
  found: { color: colors.foregroundMuted, ...text.body },
}));
