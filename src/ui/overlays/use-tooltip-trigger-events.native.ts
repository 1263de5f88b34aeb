/** No pointer rests on a phone's controls: there a tooltip opens by a tap. */
export function useTooltipTriggerEvents(_trigger: object, _enabled: boolean, _isOff?: boolean): void {}
