import type { DesignArtboard } from "@shared/design/types";
import { Video } from "lucide-react";
import { useSyncExternalStore } from "react";
import { useStoredChoice } from "@/lib/storage/stored-choice";
import { Button, SegmentedControl } from "@/ui";
import { cancelRecording, exportVideo, recording } from "../../actions/export-files";
import { Note } from "../../panels/properties/section";
import { useDesignSession } from "../../session-context";
import { rememberedVideoLength, VIDEO_SECONDS } from "./export-settings";

const LENGTHS = VIDEO_SECONDS.map((value) => ({ value, label: `${value} s` }));

/** The controls to record a board with its animations. */
export function VideoExportPanel({ board }: { readonly board: DesignArtboard }) {
  const session = useDesignSession();
  const length = useStoredChoice(rememberedVideoLength);
  const { progress } = useSyncExternalStore(recording.subscribe, recording.get);
  const isRecording = progress !== null;
  return (
    <div className="-mx-3 mt-1 flex flex-col gap-2 border-t px-3 pt-3">
      <div className="flex justify-between gap-2 text-sm">
        <span className="font-medium">Video</span>
        <span className="text-ink-secondary">WebM · 30 fps</span>
      </div>
      <fieldset disabled={isRecording} className="contents disabled:*:opacity-45">
        <SegmentedControl
          label="Video length"
          variant="dense"
          options={LENGTHS}
          value={length}
          onChange={rememberedVideoLength.set}
        />
      </fieldset>
      <div className="flex gap-2">
        <Button
          icon={<Video />}
          aria-disabled={isRecording}
          className="relative min-w-0 shrink grow overflow-clip"
          onClick={isRecording ? undefined : () => void exportVideo(session, Number(length))}
        >
          {isRecording && (
            <span
              className="absolute inset-y-0 left-0 bg-accent/20 transition-[width] duration-fold"
              style={{ width: `${progress * 100}%` }}
            />
          )}
          <span className="truncate">{videoRecordLabel(board.name, progress)}</span>
        </Button>
        {isRecording && progress < 1 && <Button onClick={() => cancelRecording(session)}>Cancel</Button>}
      </div>
      <Note>Saved as WebM, which browsers, VLC and most editors open. MP4 isn't available yet.</Note>
    </div>
  );
}

function videoRecordLabel(name: string, progress: number | null): string {
  if (progress === null) return `Record ${name}`;
  return progress >= 1 ? "Saving…" : `Recording… ${Math.round(progress * 100)}%`;
}
