import { reasonOf } from "@shared/problems/reason";
import { sdkRest } from "../rest/rest";

export async function transcribe(audio: Blob): Promise<unknown> {
  const form = new FormData();
  form.set("audio_file", audio);
  try {
    return await sdkRest.upload("/transcription", form);
  } catch (problem) {
    const status = problem instanceof Error && "status" in problem ? problem.status : undefined;
    throw new Error(`Error transcribing audio: ${reasonOf(problem)} (${status})`);
  }
}
