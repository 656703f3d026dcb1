import { useEffect, useRef } from "react";
import { isPageVisible } from "@/lib/page-visibility/page-visibility";
import { useAppStore } from "@/store";
import { fetchCloudRoomsApi } from "../client/request";
import { cloudRooms } from "../client/store";

/** Marks an open room as read up to its newest message while the user can see it. */
export function useReadMark(base: string, roomId: string, lastSeq: number, isMember: boolean): void {
  const isCovered = useAppStore((state) => state.isChatCovered);
  const marked = useRef(0);
  useEffect(() => {
    if (isCovered) return undefined;
    cloudRooms.setViewing(roomId);
    return () => cloudRooms.setViewing(null);
  }, [roomId, isCovered]);
  useEffect(() => {
    if (!isMember || isCovered) return undefined;
    const markAsRead = () => {
      if (lastSeq <= marked.current || !isPageVisible()) return;
      marked.current = lastSeq;
      cloudRooms.markSeen(roomId);
      fetchCloudRoomsApi(`${base}/read`, { method: "POST", body: { seq: lastSeq } }).catch(() => {
        marked.current = 0; // the next message or visit tries again
      });
    };
    markAsRead();
    document.addEventListener("visibilitychange", markAsRead);
    return () => document.removeEventListener("visibilitychange", markAsRead);
  }, [base, roomId, lastSeq, isMember, isCovered]);
}
