/*
 * Shows floating controls on one gallery page: toasts, tooltips, modal sheets, dropdown and
 * context menus, and a text input that can be reset. Each section renders its own exhibit from
 * sample data and takes no props. A press changes state within the section or asks for a toast,
 * and the next render hands the new value back to the controls. The sections for toasts and
 * dialogs both draw on the toast provider at the root, so they must stay beneath it.
 */
import { useRef, useState } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { Info, Rocket, Search } from "@/ui/icons";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from "@/ui/menu/context-menu";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuHint,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuSubTrigger,
} from "@/ui/menu/dropdown-menu";
import { DropdownTrigger } from "@/ui/menu/dropdown-trigger";
import { MenuTextField } from "@/ui/menu/menu-rows";
import { ToastProvider, useToast } from "@/ui/overlays/toast";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { AdaptiveTextInput } from "@/ui/text-input/adaptive-text-input";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { Exhibit, Row } from "./_layout";

/**
 * A hook finds context only above the component that calls it, so `useToast` is called in the
 * sections and not here, where this provider would be out of its reach.
 */
export default function OverlaysPage() {
  return (
    <ToastProvider>
      <Toasts />
      <Tooltips />
      <Dialogs />
      <Menus />
      <ContextMenus />
      <Inputs />
    </ToastProvider>
  );
}

/**
 * One list of names supplies key, label, message and option: "info" shows "This is a toast: info"
 * in that variant. `as const` keeps the names as literal types, where a plain array would widen
 * them to `string`.
 */
function Toasts() {
  const toast = useToast();
  return (
    <Exhibit title="Toasts">
      <Row>
        {(["default", "info", "success", "warning", "error"] as const).map((variant) => (
          <Button key={variant} size="sm" onPress={() => toast.show(`This is a toast: ${variant}`, { variant })}>
            {variant}
          </Button>
        ))}
        <Button size="sm" onPress={() => toast.copied("~/projects/ruvak/src/ui")}>
          copied
        </Button>
        <Button
          size="sm"
          onPress={() =>
            toast.error(
              "The host refused the change: its disk is full. Free some space there, then save the settings again.",
            )
          }
        >
          long error
        </Button>
      </Row>
    </Exhibit>
  );
}

/**
 * The values go straight into the `side` prop, hence the literal types. They are React keys too,
 * so an entry must not occur twice.
 */
const sides = ["top", "right", "bottom", "left"] as const;

/**
 * A delay of 0 lets one look through the sides without waiting. The icon has no text to read out,
 * so its trigger carries an accessibility label. The disabled trigger still has content, which
 * gives the reason for its state.
 */
function Tooltips() {
  return (
    <Exhibit title="Tooltips">
      <Row>
        {sides.map((side) => (
          <Tooltip key={side} delayDuration={0}>
            <TooltipTrigger asChild>
              <Button size="sm" variant="outline">
                {side}
              </Button>
            </TooltipTrigger>
            <TooltipContent side={side}>
              <Text style={styles.text}>On the {side}</Text>
            </TooltipContent>
          </Tooltip>
        ))}
        <Tooltip delayDuration={0} enabledOnMobile>
          <TooltipTrigger accessibilityRole="button" accessibilityLabel="About this setting">
            <ThemedIcon icon={Info} size={16} color={foregroundMuted} />
          </TooltipTrigger>
          <TooltipContent>
            <Text style={styles.text}>
              A longer text, which explains what the setting beside it does, and wraps once it has become too wide.
            </Text>
          </TooltipContent>
        </Tooltip>
        <Tooltip delayDuration={0}>
          <TooltipTrigger disabled accessibilityRole="button">
            <Text style={styles.muted}>disabled</Text>
          </TooltipTrigger>
          <TooltipContent>
            <Text style={styles.text}>Why it is disabled</Text>
          </TooltipContent>
        </Tooltip>
      </Row>
    </Exhibit>
  );
}

/**
 * Each name is matched by one `open.includes(...)` below. A new name needs a sheet that tests for
 * it; otherwise showing it would stack an entry that nothing displays, and the next `close` would
 * remove that entry instead of the visible sheet.
 */
type Dialog = "form" | "long" | "tall" | "second";

/**
 * Drives sibling sheets from one stack of names, so a sheet opened from another does not replace
 * it. "Rename" and then "More" gives ["form", "second"], and both are visible; closing once leaves
 * ["form"]. Cancel, the footer's Rename and the sheets' `onClose` lead to the same `close`, so
 * none of them stores anything. Submitting the field shows a toast and leaves the sheet open.
 */
function Dialogs() {
  // Oldest first, so the last entry is the sheet opened most recently. An empty array means that
  // no sheet is visible.
  const [open, setOpen] = useState<Dialog[]>([]);
  // Held outside the sheet, so the text outlasts its closing: `initialValue` receives what was
  // typed before, even after Cancel.
  const [name, setName] = useState("");
  // Filters the sixty generated models by case-sensitive substring. The empty string keeps them
  // all, and "1" keeps fifteen: Model 1, 10 to 19, 21, 31, 41 and 51.
  const [query, setQuery] = useState("");
  const toast = useToast();
  // Builds a new array, because React compares state by identity and would take one changed in
  // place for no change.
  const show = (dialog: Dialog) => setOpen([...open, dialog]);
  // Drops the last entry, whichever sheet asked, so sheets close in the reverse of the order in
  // which they opened. An empty stack stays empty.
  const close = () => setOpen(open.slice(0, -1));
  return (
    <Exhibit title="Dialogs">
      <Row>
        <Button size="sm" onPress={() => show("form")}>
          Rename
        </Button>
        <Button size="sm" onPress={() => show("long")}>
          Long list
        </Button>
        <Button size="sm" onPress={() => show("tall")}>
          Fixed height
        </Button>
        <DropdownMenu compactMode="sheet">
          <DropdownTrigger>From a menu</DropdownTrigger>
          <DropdownMenuContent scrollable>
            <DropdownMenuItem onSelect={() => show("form")}>Rename...</DropdownMenuItem>
            {Array.from({ length: 40 }, (_, index) => (
              <DropdownMenuItem key={index}>{`Action ${index + 1}`}</DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      </Row>
      <AdaptiveModalSheet
        testID="form-dialog"
        header={{ title: "Rename workspace", subtitle: <Text style={styles.muted}>ruvak/main</Text> }}
        visible={open.includes("form")}
        onClose={close}
        footer={
          <>
            <Button size="sm" variant="ghost" onPress={close}>
              Cancel
            </Button>
            <Button size="sm" variant="default" onPress={close}>
              Rename
            </Button>
          </>
        }
      >
        <AdaptiveTextInput
          autoFocus
          accessibilityLabel="Name"
          placeholder="Name"
          initialValue={name}
          onChangeText={setName}
          onSubmitEditing={() => toast.show(`Renamed to "${name}"`)}
          style={styles.field}
        />
        <Row>
          <ThemeMenu />
          <Button size="sm" variant="outline" onPress={() => show("second")}>
            More
          </Button>
          <Button size="sm" variant="outline" onPress={() => toast.show("Above the dialog")}>
            Toast
          </Button>
        </Row>
      </AdaptiveModalSheet>
      <AdaptiveModalSheet
        testID="second-dialog"
        header={{ title: "A dialog over the dialog" }}
        visible={open.includes("second")}
        onClose={close}
      >
        <Text style={styles.text}>Escape closes this one alone.</Text>
      </AdaptiveModalSheet>
      <AdaptiveModalSheet
        testID="long-dialog"
        header={{
          title: "Choose a model",
          back: { onPress: close },
          actions: (
            <Button size="xs" variant="ghost">
              Refresh
            </Button>
          ),
          search: { onChange: setQuery, placeholder: "Search models" },
        }}
        visible={open.includes("long")}
        onClose={close}
      >
        {Array.from({ length: 60 }, (_, index) => `Model ${index + 1}`)
          .filter((model) => model.includes(query))
          .map((model) => (
            <Text key={model} style={styles.text}>
              {model}
            </Text>
          ))}
      </AdaptiveModalSheet>
      <AdaptiveModalSheet
        testID="tall-dialog"
        header={{ title: "Of a fixed height" }}
        visible={open.includes("tall")}
        onClose={close}
        desktopHeight="85%"
        desktopMaxWidth={720}
        scrollable={false}
      >
        <View style={styles.filled} />
      </AdaptiveModalSheet>
    </Exhibit>
  );
}

/**
 * Key, label and stored value in one, so the initial state of `ThemeMenu` must be spelled like one
 * of these for a row to start out selected.
 */
const themes = ["Light", "Dark", "Follow the system"];

/**
 * Rendered inside the form sheet, which puts a menu on top of a modal. A pick changes the
 * trigger's label and the selected row, and leaves the theme of the app as it is.
 */
function ThemeMenu() {
  const [theme, setTheme] = useState("Dark");
  return (
    <DropdownMenu>
      <DropdownTrigger accessibilityLabel="Theme">{theme}</DropdownTrigger>
      <DropdownMenuContent testID="theme-menu">
        {themes.map((name) => (
          <DropdownMenuItem key={name} selected={name === theme} onSelect={() => setTheme(name)}>
            {name}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Renders four dropdowns from one set of pages and one set of state, so a choice in one shows in
 * the others: picking "Status" changes the value beside "Group by" in all four. Refresh, Branches,
 * Failed and Passed write to `chosen` instead, which appears in the exhibit's title.
 */
function Menus() {
  const [chosen, setChosen] = useState("nothing yet");
  const [grouping, setGrouping] = useState("Project");
  // A ref and not state, so typing a label does not render the four menus anew.
  const search = useRef("");
  // The list is flat though the menus nest: a page's `id` must equal that of the row which opens
  // it. "grouping", "show" and "label" are opened from the root rows, "checks" from inside "show".
  // The array is rebuilt on each render because its rows compare themselves with the current
  // `grouping`. Those rows set `closeOnSelect={false}`, so the check can be seen to move while the
  // menu stays open.
  const pages = [
    {
      id: "grouping",
      title: "Group by",
      content: ["Project", "Status", "Host"].map((name) => (
        <DropdownMenuItem
          key={name}
          showSelectedCheck
          closeOnSelect={false}
          selected={name === grouping}
          onSelect={() => setGrouping(name)}
        >
          {name}
        </DropdownMenuItem>
      )),
    },
    {
      id: "show",
      title: "Show",
      content: (
        <>
          <DropdownMenuSubTrigger id="checks">Checks</DropdownMenuSubTrigger>
          <DropdownMenuItem onSelect={() => setChosen("Branches")}>Branches</DropdownMenuItem>
        </>
      ),
    },
    {
      id: "checks",
      title: "Checks",
      content: (
        <>
          <DropdownMenuItem onSelect={() => setChosen("Failed")}>Failed</DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setChosen("Passed")}>Passed</DropdownMenuItem>
        </>
      ),
    },
    {
      id: "label",
      title: "New label",
      hoverIntent: false,
      content: <MenuTextField autoFocus placeholder="Name" onChangeText={(text) => (search.current = text)} />,
    },
  ];
  // The size "sm" alone asks for the sheet mode and is labelled "Display"; the others pass
  // `undefined` and read "Size md" and the like.
  return (
    <Exhibit title={`Menus (chosen: ${chosen})`}>
      <Row>
        {(["xs", "sm", "md", "lg"] as const).map((size) => (
          <DropdownMenu key={size} compactMode={size === "sm" ? "sheet" : undefined}>
            <DropdownTrigger size={size}>{size === "sm" ? "Display" : `Size ${size}`}</DropdownTrigger>
            <DropdownMenuContent testID={`menu-${size}`} pages={pages} sheetTitle="Display" minWidth={220}>
              <DropdownMenuLabel>Workspaces</DropdownMenuLabel>
              <DropdownMenuSubTrigger id="grouping" value={grouping}>
                Group by
              </DropdownMenuSubTrigger>
              <DropdownMenuSubTrigger id="show" indicator>
                Show
              </DropdownMenuSubTrigger>
              <DropdownMenuSubTrigger id="label">New label</DropdownMenuSubTrigger>
              <DropdownMenuSeparator />
              <DropdownMenuItem onSelect={() => setChosen("Refresh")}>Refresh</DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        ))}
        <ItemStates />
      </Row>
    </Exhibit>
  );
}

/**
 * The states are fixed props and not the outcome of an action: "Pausing..." and "Deleted" have
 * their `status` from the start, and no row has an `onSelect`, so a press changes nothing here.
 */
function ItemStates() {
  return (
    <DropdownMenu>
      <DropdownTrigger>Row states</DropdownTrigger>
      <DropdownMenuContent width={280}>
        <DropdownMenuItem leading={<ThemedIcon icon={Rocket} size={16} color={foregroundMuted} />}>
          With an icon
        </DropdownMenuItem>
        <DropdownMenuItem description="What the action does, in a second line that may wrap once">
          With a description
        </DropdownMenuItem>
        <DropdownMenuItem selected>Selected</DropdownMenuItem>
        <DropdownMenuItem trailing={<Text style={styles.muted}>⌘K</Text>} tooltip="Opens everywhere">
          With a shortcut
        </DropdownMenuItem>
        <DropdownMenuItem muted>Muted</DropdownMenuItem>
        <DropdownMenuItem disabled>Disabled</DropdownMenuItem>
        <DropdownMenuItem status="pending" pendingLabel="Pausing...">
          Pause
        </DropdownMenuItem>
        <DropdownMenuItem status="success" successLabel="Deleted" destructive>
          Delete
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem destructive>Delete</DropdownMenuItem>
        <DropdownMenuHint trailing="2 of 8">Updated just now</DropdownMenuHint>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * The trigger is a wide bordered area, so its role is what tells a screen reader that it can be
 * pressed. The items carry no handlers.
 */
function ContextMenus() {
  return (
    <Exhibit title="Context menu">
      <ContextMenu>
        <ContextMenuTrigger testID="context-area" accessibilityRole="button" style={styles.area}>
          <Text style={styles.muted}>Right click or long press</Text>
        </ContextMenuTrigger>
        <ContextMenuContent testID="context-menu">
          <ContextMenuItem>Open</ContextMenuItem>
          <ContextMenuItem>Copy path</ContextMenuItem>
          <ContextMenuSeparator />
          <ContextMenuItem destructive>Delete</ContextMenuItem>
        </ContextMenuContent>
      </ContextMenu>
    </Exhibit>
  );
}

/**
 * The input keeps its own text: it gets neither a value nor a change handler, so this component
 * does not learn what was typed. A reset therefore has to go through `resetKey`, while
 * `initialValue` stays "main".
 */
function Inputs() {
  // Only the change counts, not the number: 0, then 1, then 2. Setting the same number again would
  // be no change to React, and nothing new would reach the input.
  const [resetKey, setResetKey] = useState(0);
  return (
    <Exhibit title="Text inputs">
      <Row>
        <ThemedIcon icon={Search} size={16} color={foregroundMuted} />
        <AdaptiveTextInput
          testID="reset-input"
          resetKey={resetKey}
          initialValue="main"
          placeholder="Branch"
          style={styles.field}
        />
        <Button size="sm" onPress={() => setResetKey(resetKey + 1)}>
          Reset
        </Button>
      </Row>
    </Exhibit>
  );
}

/**
 * In `text`, `muted` and `field` the preset is spread last, so it wins wherever it shares a
 * property with the lines before it. `filled` has no height of its own and relies on a parent that
 * has one, as the sheet at 85% does.
 */
const styles = StyleSheet.create(({ colors, spacing, borderRadius, text }) => ({
  text: { color: colors.foreground, ...text.body },
  muted: { color: colors.foregroundMuted, ...text.caption },
  filled: { flex: 1, backgroundColor: colors.surface2, borderRadius: borderRadius.lg },
  field: {
    minWidth: 200,
    paddingVertical: spacing[2],
    paddingHorizontal: spacing[3],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    ...text.body,
  },
  area: {
    alignItems: "center",
    justifyContent: "center",
    height: 96,
    borderWidth: 1,
    borderStyle: "dashed",
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
  },
}));
