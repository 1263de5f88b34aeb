/** What a composer is written for: an agent, or the prompt of a program in a terminal. */
export type ComposerInputMode = "chat" | "terminal";

const modes = {
  chat: {
    isMonospace: false,
    accessibilityLabelKey: "composer.input.accessibilityLabel",
    showAttachments: true,
    showVoice: true,
    showAutocomplete: true,
    showAgentControls: true,
  },
  // A program in a terminal takes a line of text and nothing else.
  terminal: {
    isMonospace: true,
    accessibilityLabelKey: "composer.input.terminalAccessibilityLabel",
    showAttachments: false,
    showVoice: false,
    showAutocomplete: false,
    showAgentControls: false,
  },
} as const;

export type ComposerInputModeConfig = (typeof modes)[ComposerInputMode];

export function resolveComposerInputMode(inputMode: ComposerInputMode): ComposerInputModeConfig {
  return modes[inputMode];
}
