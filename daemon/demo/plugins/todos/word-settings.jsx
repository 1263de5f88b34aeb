import { useSettings } from "@ravaviva/plugin/client";
import { SettingsAction, SettingsCard, SettingsInput, SettingsSection } from "@ravaviva/plugin/client/ui";
import { useState } from "react";
import { Text } from "react-native";
import { wordSettings } from "./shared.js";

export function WordSettings({ theme }) {
  const settings = useSettings(wordSettings);
  if (settings.status === "loading") return null;
  if (settings.status === "error") return <Text style={{ color: theme.colors.statusDanger }}>{settings.error}</Text>;
  // Another revision has other words: the field starts anew with them.
  return <WordForm key={settings.revision} settings={settings} />;
}

function WordForm({ settings }) {
  const saved = settings.status === "ready" ? settings.values.words.join(", ") : "";
  const [text, setText] = useState(saved);
  const words = text.split(/[\s,]+/).filter(Boolean);
  const problem = settings.saveError ?? (settings.status === "invalid" ? settings.error : null);
  return (
    <SettingsSection title="Search">
      <SettingsCard>
        <SettingsInput
          label="Words"
          hint="With commas between them. Capital letters count."
          initialValue={saved}
          onChangeText={setText}
          error={problem}
        />
        <SettingsAction
          label="Use these words"
          actionLabel="Save"
          disabled={settings.saving || text === saved}
          onPress={() => settings.save({ words }, settings.revision)}
        />
        <SettingsAction label="The words that it came with" actionLabel="Reset" onPress={() => settings.reset()} />
        {settings.saveError && (
          <SettingsAction label="The words that are saved now" actionLabel="Load" onPress={() => settings.reload()} />
        )}
      </SettingsCard>
    </SettingsSection>
  );
}
