import { Pause, Play, RotateCcw } from "lucide-react";
import { useCallback, useEffect, useRef, useState } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import { translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import { clockDuration } from "@/lib/time/duration";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useNearViewport } from "@/ui/use-near-viewport";
import { type MessageFile, SavedFileChip } from "../files/saved-file-chip";
import { SeekBar } from "../playback/seek-bar";
import { playRecording } from "./play-recording";
import { decodeAudioWaveform, type Recording, WAVEFORM_BARS } from "./waveform";

/** Playing from within this many seconds of the end restarts from the beginning. */
const END_S = 0.05;
const UNREAD_PEAKS: readonly number[] = Array.from({ length: WAVEFORM_BARS }, () => 0.15);

export interface AudioPlayerProps {
  readonly src: string;
  readonly file: MessageFile;
  readonly message?: MessageRef;
}

/** An inline audio player with a waveform. A recording that it cannot play can still be saved. */
export function AudioPlayer({ src, file, message }: AudioPlayerProps) {
  const player = useRef<HTMLDivElement>(null);
  const { recording, reload } = useRecording(useNearViewport(player) ? src : "");
  const [position, setPosition] = useState(0);
  const [isPlaying, setPlaying] = useState(false);
  const stop = useRef<() => void>(undefined);
  useEffect(() => () => stop.current?.(), []);

  const playable = recording === "unavailable" ? undefined : recording;
  const duration = playable?.duration ?? 0;
  const pause = () => {
    stop.current?.();
    setPlaying(false);
  };
  const play = (start: number) => {
    if (!playable) return;
    stop.current?.();
    const onEnd = () => {
      setPlaying(false);
      setPosition(0);
    };
    stop.current = playRecording(playable, start > duration - END_S ? 0 : start, { onPosition: setPosition, onEnd });
    setPlaying(true);
  };
  const seek = (target: number) => {
    if (isPlaying) play(target);
    else setPosition(target);
  };

  return (
    <div
      ref={player}
      data-playing={isPlaying || undefined} // keeps it mounted while its message is scrolled away
      className="flex w-full items-center gap-2 rounded-xl border py-1.5 pr-3.5 pl-2"
    >
      <IconButton variant="raised" busy={!recording} className="rounded-full!" {...controlOf()} />
      {recording === "unavailable" ? (
        <>
          <span className="min-w-0 flex-1 text-ink-secondary">{translate("voice.unavailable")}</span>
          <SavedFileChip file={file} message={message} />
        </>
      ) : (
        <>
          <SeekBar
            position={position}
            duration={duration}
            onSeek={seek}
            className="flex h-control min-w-0 flex-1 cursor-pointer items-center gap-px rounded-sm"
          >
            {(recording?.peaks ?? UNREAD_PEAKS).map((peak, bar) => (
              <span
                // biome-ignore lint/suspicious/noArrayIndexKey: the number and order of bars is fixed
                key={bar}
                style={{ height: `${peak * 100}%` }}
                className={classNames(
                  "min-w-px flex-1 rounded-full",
                  duration > 0 && bar / WAVEFORM_BARS < position / duration ? "bg-ink" : "bg-control",
                )}
              />
            ))}
          </SeekBar>
          <span className="fact min-w-8 text-end text-ink-secondary">
            {clockDuration(Math.round(isPlaying || position > 0 ? position : duration) * 1000)}
          </span>
        </>
      )}
    </div>
  );

  function controlOf() {
    if (recording === "unavailable")
      return { icon: <RotateCcw />, label: translate("common.tryAgain"), onClick: reload };
    if (isPlaying) return { icon: <Pause />, label: translate("voice.pause"), onClick: pause };
    const playFromPosition = () => play(position);
    return { icon: <Play />, label: translate("voice.playMessage"), disabled: !playable, onClick: playFromPosition };
  }
}

/** Loads a recording. `recording` is undefined until the audio has been read, and if the URL is empty. */
function useRecording(url: string): {
  readonly recording: Recording | "unavailable" | undefined;
  readonly reload: () => void;
} {
  const load = useCallback(async () => (url === "" ? undefined : decodeAudioWaveform(url)), [url]);
  const { loaded, reload } = useLoading(load);
  return { recording: loaded.status === "failed" ? "unavailable" : loaded.value, reload };
}
