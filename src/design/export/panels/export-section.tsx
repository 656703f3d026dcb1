import { useState, useSyncExternalStore } from "react";
import { useAction } from "@/lib/local-api/use-action";
import { Button, SegmentedControl } from "@/ui";
import { exportPicture, recording } from "../../actions/export-files";
import { Section } from "../../panels/properties/section";
import type { BoardSectionProps } from "../../panels/properties/section-props";
import { useDesignSession, useEditorState } from "../../session-context";
import { type PictureSettings, readPictureSettings, storePictureSettings } from "./export-settings";
import { VideoExportPanel } from "./video-export";

const FORMATS = [
  { value: "png", label: "PNG" },
  { value: "svg", label: "SVG" },
  { value: "pdf", label: "PDF" },
] as const;
const SCALES = [1, 2, 3] as const;

/** The controls to save the selected layer or board as a file. */
export function ExportPanel({ board, node }: BoardSectionProps) {
  const session = useDesignSession();
  const isBoard = useEditorState(({ selection }) => selection?.nodes.length === 0);
  const [settings, setSettings] = useState(readPictureSettings);
  const { isRunning: isExporting, run } = useAction({ key: `export ${session.folder}` });
  const isRecording = useSyncExternalStore(recording.subscribe, () => recording.get().progress !== null);
  if (!session.bridge.exportDesign) return null;

  function changeSettings(changed: Partial<PictureSettings>) {
    const next = { ...settings, ...changed };
    setSettings(next);
    storePictureSettings(next);
  }
  return (
    <Section title="Export">
      <SegmentedControl
        label="File format"
        variant="dense"
        options={FORMATS}
        value={settings.format}
        onChange={(format) => changeSettings({ format })}
      />
      {settings.format === "png" && (
        <SegmentedControl
          label="Scale"
          variant="dense"
          options={SCALES.map((scale) => ({ value: String(scale), label: `${scale}x` }))}
          value={String(settings.scale)}
          onChange={(value) => changeSettings({ scale: SCALES.find((scale) => String(scale) === value) })}
        />
      )}
      <Button busy={isExporting} onClick={() => void run(() => exportPicture(session, settings))}>
        <span className="truncate">{isExporting ? "Exporting…" : `Export ${isBoard ? board.name : node.name}`}</span>
      </Button>
      {(isBoard || isRecording) && session.bridge.exportVideo && <VideoExportPanel board={board} />}
    </Section>
  );
}
