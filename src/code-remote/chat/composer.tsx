import { reasonOf } from "@shared/errors/reason";
import { ArrowUp, ImagePlus, X } from "lucide-react";
import { useObservable } from "@/lib/observable/observable";
import { IconButton, useFilePicker } from "@/ui";
import type { IdeAgentChat } from "./agent-chat";
import { MAX_PHOTOS, TOO_MANY_PHOTOS } from "./chat-draft";
import { photoToJpeg } from "./photo-to-jpeg";

interface IdeComposerProps {
  readonly chat: IdeAgentChat;
  readonly isBusy: boolean;
}

export function IdeComposer({ chat, isBusy }: IdeComposerProps) {
  const { draft } = chat;
  const { text, photos } = useObservable(draft);
  const [openPicker, picker] = useFilePicker((files) => void addPhotos(files), { accept: "image/*", multiple: true });

  async function addPhotos(files: readonly File[]) {
    const picked = files.filter(({ type }) => type.startsWith("image/"));
    const fitting = picked.slice(0, MAX_PHOTOS - photos.length);
    if (fitting.length < picked.length) chat.showChatNotice(TOO_MANY_PHOTOS);
    try {
      const added = await Promise.all(fitting.map(photoToJpeg));
      draft.change({ photos: [...draft.get().photos, ...added].slice(0, MAX_PHOTOS) });
    } catch (failure) {
      chat.showChatNotice(reasonOf(failure));
    }
  }
  return (
    <footer className="flex flex-none flex-col gap-2 border-t px-2 pt-2 pb-[max(env(safe-area-inset-bottom),0.5rem)]">
      {photos.length > 0 && (
        <ul aria-label="Attached photos" className="flex gap-3 overflow-x-auto px-1 pt-2">
          {photos.map((photo, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same photo may be attached twice
            <li key={index} className="relative flex-none">
              <img src={photo.preview} alt="" className="size-16 rounded-lg object-cover" />
              <button
                type="button"
                aria-label="Remove photo"
                className="absolute -top-2 -right-2 grid size-6 place-items-center rounded-full bg-raised-hover shadow-sm"
                onClick={() => draft.change({ photos: photos.filter((other) => other !== photo) })}
              >
                <X className="size-3.5" />
              </button>
            </li>
          ))}
        </ul>
      )}
      <div className="flex items-end gap-1">
        {picker}
        <IconButton
          icon={<ImagePlus />}
          label="Add a photo"
          className="rounded-full!"
          disabled={isBusy || photos.length >= MAX_PHOTOS}
          onClick={openPicker}
        />
        <textarea
          aria-label="Message this agent"
          placeholder="Message this agent"
          rows={1}
          className="field-sizing-content max-h-[calc(5lh+1.25rem)] min-h-control min-w-0 flex-1 resize-none rounded-[1.375rem] bg-raised px-4 py-2.5 text-lg outline-none"
          value={text}
          onChange={(event) => draft.change({ text: event.target.value })}
        />
        <IconButton
          icon={<ArrowUp />}
          label="Send"
          variant="accent"
          className="rounded-full!"
          disabled={isBusy || (!text.trim() && photos.length === 0)}
          onClick={() => void chat.sendIdeMessage()}
        />
      </div>
    </footer>
  );
}
