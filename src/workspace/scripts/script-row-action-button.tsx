import { IconButton, type IconButtonProps } from "@/ui/controls/icon-button";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface Props extends Pick<IconButtonProps, "icon" | "label" | "disabled" | "onPress" | "testID"> {
  /** Shorter than the label, which also says of which script it speaks. */
  tooltip: string;
}

/** A small button in a script's row. */
export function ScriptRowActionButton({ tooltip, ...button }: Props) {
  return (
    <Tooltip delayDuration={250}>
      <TooltipTrigger asChild>
        <IconButton {...button} size="small" compact={useIsCompactFormFactor()} hidesTooltip />
      </TooltipTrigger>
      <TooltipContent side="top">{tooltip}</TooltipContent>
    </Tooltip>
  );
}
