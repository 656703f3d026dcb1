import { useCallback } from "react";
import type { ZodType } from "zod";
import { type Loading, useLoading } from "@/lib/loading/use-loading";
import { fetchCloudRoomsApi } from "./request";

/** Polls a path of the rooms API, and validates the responses with `schema`. */
export function usePolledRoomResource<Data>(path: string, schema: ZodType<Data>, pollMs: number): Loading<Data> {
  const load = useCallback(async () => schema.parse(await fetchCloudRoomsApi(path)), [path, schema]);
  return useLoading(load, { pollMs });
}
