/*
 * Draws an icon button with a tooltip and a dropdown whose choices run asynchronously. Choosing an
 * item records its id as pending, which locks the trigger and the items and shows that item as
 * loading. Once the promise settles, whether fulfilled or rejected, the lock is lifted and the
 * menu closes. An effect tells the parent about opening and closing.
 */
import { useEffect, useState, type ComponentProps, type ReactNode } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

type Icon = ComponentProps<typeof ThemedIcon>["icon"];

export interface MessageMenuChoice<Id extends string> {
  id: Id;
  label: string;
  icon: Icon;
  testID: string;
}

interface Props<Id extends string> {
  icon: Icon;
  iconSize: number;
  /** Names the button. */
  label: string;
  choices: readonly MessageMenuChoice<Id>[];
  /** Reports its own failures. */
  onChoose: (id: Id) => Promise<unknown>;
  /** Has to be the same function each time. */
  onOpenChange?: ((isOpen: boolean) => void) | undefined;
  align: "start" | "end";
  disabled?: boolean;
  /** Stands above the choices. */
  header?: ReactNode;
  testID: string;
}

/** A small button below a message, with choices that take a while: the menu stays open, and locked, until one is done. */
export function MessageMenu<Id extends string>({
  icon,
  iconSize,
  label,
  choices,
  onChoose,
  onOpenChange,
  align,
  disabled = false,
  header,
  testID,
}: Props<Id>) {
  const [isOpen, setOpen] = useState(false);
  // The id of the choice under way; null means none is running, so at most one item shows as
  // loading.
  const [pending, setPending] = useState<Id | null>(null);
  const isLocked = disabled || pending !== null;
  // The cleanup reports the closing, so a menu that unmounts while open also sends false. With a
  // new callback on each render, an open menu would send false and then true every time.
  useEffect(() => {
    if (!isOpen || !onOpenChange) return undefined;
    onOpenChange(true);
    return () => onOpenChange(false);
  }, [isOpen, onOpenChange]);

  const choose = async (id: Id) => {
    if (isLocked) return;
    setPending(id);
    // A rejection is swallowed here so that the two lines below still run; otherwise the pending
    // id would stay set and the menu locked.
    await onChoose(id).catch(() => undefined);
    setPending(null);
    setOpen(false);
  };

  // While a choice is pending, a request to close becomes setOpen(true): next is false, but
  // pending is "a", say. Only choose closes the menu then, by calling setOpen(false) directly. The
  // disabled prop alone doesn't hold it open.
  return (
    <DropdownMenu open={isOpen} onOpenChange={(next) => setOpen(next || pending !== null)}>
      <Tooltip delayDuration={250}>
        <TooltipTrigger asChild triggerRefProp="triggerRef">
          <DropdownMenuTrigger
            accessibilityLabel={label}
            disabled={isLocked}
            hitSlop={11}
            testID={`${testID}-trigger`}
            style={[styles.trigger, isLocked && styles.disabled]}
          >
            {({ hovered, open }) => (
              <ThemedIcon icon={icon} size={iconSize} color={hovered || open ? foreground : foregroundMuted} />
            )}
          </DropdownMenuTrigger>
        </TooltipTrigger>
        <TooltipContent offset={8}>
          <Text style={styles.tooltip}>{label}</Text>
        </TooltipContent>
      </Tooltip>
      <DropdownMenuContent align={align} minWidth={220} testID={`${testID}-content`}>
        {header}
        {choices.map((choice) => (
          <DropdownMenuItem
            key={choice.id}
            testID={choice.testID}
            leading={<ThemedIcon icon={choice.icon} size={iconSize} color={foreground} />}
            loading={pending === choice.id}
            disabled={isLocked}
            closeOnSelect={false}
            onSelect={() => void choose(choice.id)}
          >
            {choice.label}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, opacity, spacing, text }) => ({
  trigger: { padding: spacing[1], alignItems: "center", justifyContent: "center", borderRadius: borderRadius.md },
  disabled: { opacity: opacity[50] },
  tooltip: { color: colors.foreground, ...text.caption },
}));
