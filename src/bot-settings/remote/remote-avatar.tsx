import { Trash2, Upload } from "lucide-react";
import { useState } from "react";
import { uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { useObservable } from "@/lib/observable/observable";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { storedAttachmentUrl } from "@/mascot/avatar-fields";
import { Button, IconButton, useFilePicker } from "@/ui";
import { AVATAR_FILE_TYPES, isDecodable } from "../identity/avatar-upload";
import type { ProfileQueue } from "./profile-queue";

interface RemoteAvatarProps {
  readonly bot: Bot;
  readonly queue: ProfileQueue;
}

/** A bot's picture with the buttons that replace and remove it. */
export function RemoteAvatar({ bot, queue }: RemoteAvatarProps) {
  const { isSaving } = useObservable(queue);
  const [isUploading, setUploading] = useState(false);
  const [openPicker, picker] = useFilePicker(([file]) => file && void upload(file), { accept: AVATAR_FILE_TYPES });

  async function upload(file: File) {
    setUploading(true);
    queue.change({ error: "" });
    try {
      const image = (await isDecodable(file)) ? await uploadImageAttachment(file) : null;
      const avatarUrl = image && storedAttachmentUrl(image.path);
      if (!avatarUrl) throw new Error("Choose a PNG, JPEG, GIF, or WebP image.");
      const avatarCrop = bot.avatarCrop === "square" ? "square" : "circle";
      await queue.queueProfilePatch({ avatarUrl, avatarCrop });
    } catch (error) {
      queue.showSaveError(error);
    }
    setUploading(false);
  }
  return (
    <div className="flex items-center gap-4">
      <BotAvatar bot={bot} size={64} state="idle" animated={false} />
      <Button icon={<Upload />} busy={isUploading} disabled={isSaving && !isUploading} onClick={openPicker}>
        Avatar
      </Button>
      {bot.avatarUrl && (
        <IconButton
          icon={<Trash2 />}
          label="Remove custom avatar"
          disabled={isSaving}
          onClick={() => void queue.queueProfilePatch({ avatarUrl: null, avatarCrop: "mascot" })}
        />
      )}
      {picker}
    </div>
  );
}
