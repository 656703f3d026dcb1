import { ignored } from "@shared/errors/ignored";
import { Maximize, Pause, Play } from "lucide-react";
import { useRef, useState } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import { createFileCache, useCachedFile } from "@/lib/files/file-cache";
import { translate } from "@/lib/language/translate";
import { clockDuration } from "@/lib/time/duration";
import { IconButton, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useNearViewport } from "@/ui/use-near-viewport";
import { type MessageFile, SavedFileChip } from "../files/saved-file-chip";
import { SeekBar } from "../playback/seek-bar";

const VIDEO_URL_CACHE_SIZE = 8;

const videos = createFileCache(VIDEO_URL_CACHE_SIZE, async (url) => {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`Video unavailable (${response.status})`);
  return response.blob();
});

export interface VideoPlayerProps {
  readonly src: string;
  readonly file: MessageFile;
  readonly message?: MessageRef;
}

/** An inline player for an uploaded video. A video that it cannot play can still be saved. */
export function VideoPlayer({ src, file: upload, message }: VideoPlayerProps) {
  const frame = useRef<HTMLDivElement>(null);
  const { file, error } = useCachedFile(videos, useNearViewport(frame) ? src : "");
  const [isBroken, setBroken] = useState(false);
  if (error !== undefined || isBroken) {
    return (
      <div className="flex min-w-0 max-w-full flex-col gap-1">
        <p className="text-ink-secondary">{translate("video.unavailable")}</p>
        <SavedFileChip file={upload} message={message} />
      </div>
    );
  }
  return (
    <div
      ref={frame}
      className="group relative grid aspect-video w-full place-items-center overflow-hidden rounded-lg bg-inset"
    >
      {file ? (
        <LoadedVideo src={file.src} frame={frame} onError={() => setBroken(true)} />
      ) : (
        <Spinner label={upload.name} />
      )}
    </div>
  );
}

interface LoadedVideoProps {
  readonly src: string;
  readonly frame: { readonly current: HTMLElement | null };
  readonly onError: () => void;
}

function LoadedVideo({ src, frame, onError }: LoadedVideoProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [{ position, duration }, setTime] = useState({ position: 0, duration: 0 });
  const [isPlaying, setPlaying] = useState(false);
  const readTime = ({ currentTarget }: { currentTarget: HTMLVideoElement }) => {
    const { currentTime, duration: length } = currentTarget;
    setTime({ position: currentTime, duration: Number.isFinite(length) ? length : 0 });
  };
  const toggle = () => {
    if (isPlaying) video.current?.pause();
    else video.current?.play().catch(ignored("interrupted by a pause; real failures arrive through the error event"));
  };
  const toggleFullScreen = () =>
    document.fullscreenElement ? document.exitFullscreen() : frame.current?.requestFullscreen();
  const seek = (target: number) => {
    if (video.current) video.current.currentTime = target;
  };
  const label = translate(isPlaying ? "voice.pause" : "video.play");
  return (
    <>
      {/* biome-ignore lint/a11y/useMediaCaption: an uploaded video has no captions */}
      <video
        ref={video}
        src={src}
        preload="metadata"
        playsInline
        onClick={toggle}
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onTimeUpdate={readTime}
        onSeeked={readTime}
        onDurationChange={readTime}
        onError={onError}
        className="absolute inset-0 size-full object-contain"
      />
      {/* Keep this button out of the tab order, because it unmounts on click. The control bar has another one. */}
      {!isPlaying && (
        <button
          type="button"
          tabIndex={-1}
          aria-label={translate("video.play")}
          onClick={toggle}
          className="relative grid size-12 place-items-center rounded-full bg-card shadow-md transition-colors hover:bg-raised"
        >
          <Play className="size-5" />
        </button>
      )}
      <div
        className={classNames(
          "absolute inset-x-2 bottom-2 flex items-center gap-1 rounded-md bg-card pr-1 pl-1 shadow-md transition-opacity",
          isPlaying && "opacity-0 group-hover:opacity-100 has-focus-visible:opacity-100",
        )}
      >
        <IconButton icon={isPlaying ? <Pause /> : <Play />} label={label} onClick={toggle} />
        <SeekBar
          position={position}
          duration={duration}
          onSeek={seek}
          className="flex h-control min-w-0 flex-1 cursor-pointer items-center rounded-sm"
        >
          <span className="h-1 w-full overflow-hidden rounded-full bg-raised-hover">
            <span className="block h-full bg-ink" style={{ width: `${duration ? (position / duration) * 100 : 0}%` }} />
          </span>
        </SeekBar>
        <span className="fact whitespace-nowrap px-1.5 text-ink-secondary">
          {clockDuration(Math.floor(position) * 1000)} / {clockDuration(Math.floor(duration) * 1000)}
        </span>
        <IconButton icon={<Maximize />} label={translate("video.fullscreen")} onClick={() => void toggleFullScreen()} />
      </div>
    </>
  );
}
