/*
 * Joins a trigger button with the Combobox that opens from it and owns the flag that says whether
 * the list is open. Presses on the button and requests from the Combobox both pass through
 * changeOpen, so flag and onClose stay in step. The choice itself belongs to the caller, who gets
 * the id and passes the new selectedId back.
 */
import { useRef, useState, type ReactNode } from "react";
import type { HostInstance } from "react-native";
import { firstOfEach } from "@/base/first-of-each";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import type { ComboboxOption } from "@/ui/combobox/combobox-options";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import { useStableValue } from "@/ui/use-stable-value";
import type { Glyph } from "../models/control-icons";
import { AgentControlTrigger, type AgentControlTriggerProps } from "./agent-control-trigger";
import { ControlTooltip } from "./control-tooltip";

/** With so many options a list can be searched. */
export const MANY_OPTIONS = 7;

export interface ControlOption extends ComboboxOption {
  /**
   * A row without one gets no leading slot.
   */
  icon?: Glyph;
}

/**
 * The three omitted props are set here: the open flag, the press that toggles it, and the ref that
 * the list is anchored to.
 */
interface Props extends Omit<AgentControlTriggerProps, "open" | "onPress" | "ref"> {
  /** What the pointer finds over it in a toolbar. */
  hint: ReactNode;
  options: readonly ControlOption[];
  /** Empty: none is the current choice. */
  selectedId: string;
  onSelect: (id: string) => void;
  searchable?: boolean;
  searchPlaceholder?: string;
  /** Called once each time that the list has closed. */
  onClose?: () => void;
  desktopMinWidth?: number;
}

/** One thing that an agent runs with, to be chosen from a list. */
export function ChoiceControl({
  hint,
  options,
  selectedId,
  onSelect,
  searchable = false,
  searchPlaceholder,
  onClose,
  desktopMinWidth = 200,
  ...trigger
}: Props) {
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  const changeOpen = (next: boolean) => {
    // A report of the state that already holds is dropped. A request to close a list that isn't
    // open thus doesn't call onClose.
    if (next === isOpen) return;
    setOpen(next);
    if (!next) onClose?.();
  };
  // AgentModeControl maps its options anew on each render, so without a stable value the Combobox
  // would get a new array each time. Options are told apart by id, which is also what onSelect
  // reports.
  const offered = useStableValue(firstOfEach(options, ({ id }) => id));
  // Built once and placed either bare, in a sheet, or inside the tooltip, in a toolbar.
  const button = <AgentControlTrigger {...trigger} ref={anchor} open={isOpen} onPress={() => changeOpen(!isOpen)} />;
  return (
    <>
      {trigger.surface === "sheet" ? button : <ControlTooltip hint={hint}>{button}</ControlTooltip>}
      <Combobox<ControlOption>
        title={trigger.label}
        options={offered}
        value={selectedId}
        onSelect={onSelect}
        searchable={searchable}
        searchPlaceholder={searchPlaceholder}
        open={isOpen}
        onOpenChange={changeOpen}
        anchorRef={anchor}
        desktopPlacement="top-start"
        desktopMinWidth={desktopMinWidth}
        renderOption={({ option, ...row }) => (
          <ComboboxItem
            {...row}
            label={option.label}
            description={option.description}
            isTall={Boolean(option.description)}
            leadingSlot={
              "icon" in option && option.icon ? (
                <ThemedIcon icon={option.icon} size={ICON_SIZE.md} color={foreground} />
              ) : undefined
            }
          />
        )}
      />
    </>
  );
}
