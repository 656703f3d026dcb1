import { Suspense, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import type { IdeRemoteDialogProps } from "./remote-dialog";

const RemoteDialog = lazy(async () => ({ default: (await import("./remote-dialog")).IdeRemoteDialog }));

/** Loads the remote when it is opened for the first time. */
export function IdeRemoteDialog(props: IdeRemoteDialogProps) {
  const [wasOpened, setOpened] = useState(props.open);
  if (props.open && !wasOpened) setOpened(true);
  return (
    wasOpened && (
      <Suspense>
        <RemoteDialog {...props} />
      </Suspense>
    )
  );
}
