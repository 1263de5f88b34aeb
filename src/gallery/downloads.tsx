/*
 * Shows the download toast in each state that a button stands for, by writing a made-up record
 * into the store that the toast is expected to read.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { DownloadToast } from "@/chrome/downloads/download-toast";
import { useDownloadStore, type DownloadRecord } from "@/chrome/downloads/download-store";
import { Button } from "@/ui/controls/button";
import { Exhibit, Row } from "./_layout";

/**
 * Each value is a patch over the record in show; an empty one leaves a download that has begun
 * without progress.
 */
const states: Record<string, Partial<DownloadRecord>> = {
  Starting: {},
  "Under way": {
    progress: { percent: 0.42, bytesWritten: 4.2e6, totalBytes: 1e7, speed: 1.5e6, eta: 119.7 },
  },
  Complete: { status: "complete" },
  Failed: { status: "error", message: "This host can't be reached for downloads right now" },
};

function show(state: Partial<DownloadRecord>): void {
  const record: DownloadRecord = {
    id: "shown",
    serverId: "host",
    scopeId: "workspace",
    fileName: "dinners-and-who-paid-for-them-2026.csv",
    status: "downloading",
    startedAt: 0,
    ...state,
  };
  // Replaces the whole map, so any downloads already in this shared store disappear from it. The
  // fixed id makes each press replace the last record.
  useDownloadStore.setState({ downloads: new Map([[record.id, record]]), activeDownloadId: record.id });
}

export default function DownloadsPage() {
  return (
    <Exhibit title="Downloads">
      <Row>
        {Object.entries(states).map(([name, state]) => (
          <Button key={name} size="sm" onPress={() => show(state)}>
            {name}
          </Button>
        ))}
      </Row>
      <View style={styles.window}>
        <DownloadToast />
      </View>
    </Exhibit>
  );
}

const styles = StyleSheet.create({ window: { height: 120 } });
