import { Check, Pencil, Plus, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Group } from "@/lib/records/group";
import { useDispatch } from "@/store";
import { BottomSheet, Button, ListRow, TextField } from "@/ui";

export interface ThreadsSheetProps {
  readonly group: Group;
  readonly onClose: () => void;
}

/** Switches, starts, renames and deletes a group chat's threads in the phone layout. */
export function ThreadsSheet({ group, onClose }: ThreadsSheetProps) {
  const [face, setFace] = useState<"list" | "rename" | "delete">("list");
  const showList = () => setFace("list");
  return (
    <BottomSheet open title={face === "list" ? translate("phone.room.threads") : undefined} onClose={onClose}>
      {face === "list" && <ThreadList group={group} onClose={onClose} onFace={setFace} />}
      {face === "rename" && <RenameThread group={group} onClose={onClose} onCancel={showList} />}
      {face === "delete" && <DeleteThread group={group} onClose={onClose} onCancel={showList} />}
    </BottomSheet>
  );
}

function ThreadList({
  group,
  onClose,
  onFace,
}: ThreadsSheetProps & { readonly onFace: (face: "rename" | "delete") => void }) {
  const { id: groupId, threadId, tasks, working } = group;
  const dispatch = useDispatch();
  return (
    <>
      <ListRow
        icon={<Plus />}
        label={translate("task.newShort")}
        hint={working ? translate("phone.room.newThreadBusy") : undefined}
        onClick={() => {
          if (working) return;
          dispatch({ type: "newGroupTask", groupId });
          onClose();
        }}
      />
      <div className="max-h-[45dvh] overflow-y-auto">
        {tasks.map((task) => {
          const isCurrent = task.threadId === threadId;
          return (
            <ListRow
              key={task.threadId}
              label={task.title || translate("task.newShort")}
              active={isCurrent}
              onClick={() => {
                if (!isCurrent) dispatch({ type: "switchGroupTask", groupId, threadId: task.threadId });
                onClose();
              }}
            >
              {isCurrent && <Check className="size-5 text-accent-text" />}
            </ListRow>
          );
        })}
      </div>
      <hr className="mx-3 my-1 border-hairline" />
      <ListRow icon={<Pencil />} label={translate("phone.room.renameThread")} onClick={() => onFace("rename")} />
      {tasks.length > 1 && (
        <ListRow
          icon={<Trash2 className="text-danger" />}
          label={<span className="text-danger">{translate("phone.room.deleteThread")}</span>}
          onClick={() => onFace("delete")}
        />
      )}
    </>
  );
}

interface FaceProps extends ThreadsSheetProps {
  readonly onCancel: () => void;
}

function RenameThread({ group, onClose, onCancel }: FaceProps) {
  const { id: groupId, threadId } = group;
  const dispatch = useDispatch();
  const current = titleOf(group);
  const [title, setTitle] = useState(current);
  const changed = title.trim();
  const isChanged = changed !== "" && changed !== current;
  function save(event: FormEvent) {
    event.preventDefault();
    if (!isChanged) return;
    dispatch({ type: "renameGroupTask", groupId, threadId, title: changed });
    onClose();
  }
  return (
    <form className="flex flex-col gap-3 px-3 pt-1 pb-3" onSubmit={save}>
      <h2 className="font-semibold text-xl">{translate("task.renameAria")}</h2>
      <TextField
        autoFocus
        enterKeyHint="done"
        label={translate("task.renameAria")}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button size="large" onClick={onCancel}>
          {translate("common.cancel")}
        </Button>
        <Button type="submit" size="large" variant="accent" disabled={!isChanged}>
          {translate("folder.saveName")}
        </Button>
      </div>
    </form>
  );
}

function DeleteThread({ group, onClose, onCancel }: FaceProps) {
  const { id: groupId, threadId } = group;
  const dispatch = useDispatch();
  const title = titleOf(group) || translate("task.newShort");
  return (
    <div data-testid="phone-room-delete-thread" className="flex flex-col gap-3 px-3 pt-1 pb-3">
      <h2 className="font-semibold text-xl">{translate("task.deleteConfirm")}</h2>
      <p className="text-ink-secondary">{translate("phone.room.deleteThreadBody", { title })}</p>
      <div className="flex justify-end gap-2">
        <Button size="large" onClick={onCancel}>
          {translate("common.cancel")}
        </Button>
        <Button
          size="large"
          variant="danger"
          onClick={() => {
            dispatch({ type: "deleteGroupTask", groupId, threadId });
            onClose();
          }}
        >
          {translate("phone.room.deleteThread")}
        </Button>
      </div>
    </div>
  );
}

function titleOf({ tasks, threadId }: Group): string {
  return tasks.find((task) => task.threadId === threadId)?.title ?? "";
}
