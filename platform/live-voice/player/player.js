// The page that holds a call for the app, in a hidden frame. It translates the session's events into `sonvik:` messages.

const LEVEL_INTERVAL_MS = 100;

/** The origin of the app's page, taken from its first `sonvik:hello` message. @type {string | undefined} */
let appOrigin;

/** @type {{ microphone: MediaStream, peer: RTCPeerConnection, channel: RTCDataChannel, context: AudioContext } | undefined} */
let call;
let isPushToTalk = false;
let isMuted = false;
let isHeld = false;
let isSpeaking = false;
let isUserSpeaking = false;
let instructions = "";
const speaker = new Audio();
/** @type {{ id: string, role: "user" | "assistant", text: string, final: boolean }[]} */
const turns = [];

/** @param {string} type */
function emit(type, fields = {}) {
  if (appOrigin) parent.postMessage({ type: `sonvik:${type}`, ...fields }, appOrigin);
}

/** @param {object} event */
function send(event) {
  if (call?.channel.readyState === "open") call.channel.send(JSON.stringify(event));
}

/** @type {Record<string, (message: any) => unknown>} */
const COMMANDS = {
  "sonvik:configure": ({ settings }) => {
    instructions = String(settings?.instructions ?? "");
    send({ type: "session.update", session: { instructions } });
  },
  "sonvik:start": start,
  "sonvik:mute": ({ muted }) => {
    isMuted = muted === true;
    setMicrophone();
  },
  "sonvik:ptt": ({ down }) => {
    if (!isPushToTalk) return;
    isHeld = down === true;
    setMicrophone();
    if (isHeld) {
      if (isSpeaking) interrupt();
      send({ type: "input_audio_buffer.clear" });
    } else {
      send({ type: "input_audio_buffer.commit" });
      send({ type: "response.create" });
    }
    isUserSpeaking = isHeld;
  },
  "sonvik:interrupt": interrupt,
  "sonvik:stop": stop,
};

addEventListener("message", async ({ source, origin, data }) => {
  if (source !== parent || typeof data?.type !== "string") return;
  if (data.type === "sonvik:hello") {
    appOrigin ??= origin;
    emit("ready");
  }
  const command = COMMANDS[data.type];
  if (!command || origin !== appOrigin) return;
  try {
    await command(data);
    if (data.id) emit("result", { id: data.id, ok: true });
  } catch (error) {
    if (data.id) emit("result", { id: data.id, ok: false, error: error instanceof Error ? error.message : "" });
  }
});

async function start() {
  if (call) return;
  const microphone = await navigator.mediaDevices
    .getUserMedia({ audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true } })
    .catch((error) => {
      throw new Error(`The microphone can't be used (${error.message}). Allow or connect it, then call again.`);
    });
  for (const track of microphone.getTracks()) {
    track.onended = () => emit("error", { message: "The microphone is gone. Connect one, then call again." });
  }
  const peer = new RTCPeerConnection();
  const channel = peer.createDataChannel("events");
  const context = new AudioContext();
  call = { microphone, peer, channel, context };
  const input = meter(context, microphone);
  let output = () => 0;
  for (const track of microphone.getTracks()) peer.addTrack(track, microphone);
  peer.ontrack = ({ streams: [stream], track }) => {
    const voice = stream ?? new MediaStream([track]);
    speaker.srcObject = voice;
    speaker.play().catch((error) => emit("error", { message: `The voice cannot be played: ${error.message}` }));
    output = meter(context, voice);
  };
  peer.onconnectionstatechange = () => {
    if (peer.connectionState === "failed")
      emit("error", { message: "The call dropped. End it to save what was said." });
  };
  channel.onmessage = ({ data }) => receive(JSON.parse(data));
  await peer.setLocalDescription();
  const response = await fetch(`${location.pathname}/session`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ sdp: peer.localDescription?.sdp, instructions }),
  });
  const session = await response.json();
  if (!response.ok) throw new Error(session.message);
  isPushToTalk = session.isPushToTalk;
  setMicrophone();
  emit("settings", { settings: { input_mode: isPushToTalk ? "ptt" : "vad" } });
  await peer.setRemoteDescription({ type: "answer", sdp: session.sdp });
  setInterval(() => {
    emit("levels", { output: output(), input: input(), speaking: isSpeaking, userSpeaking: isUserSpeaking });
  }, LEVEL_INTERVAL_MS);
}

function stop() {
  for (const track of call?.microphone.getTracks() ?? []) track.stop();
  call?.peer.close();
  call?.context.close();
  call = undefined;
  emit("ended");
}

function interrupt() {
  send({ type: "response.cancel" });
  send({ type: "output_audio_buffer.clear" });
}

function setMicrophone() {
  const isOn = !isMuted && (!isPushToTalk || isHeld);
  for (const track of call?.microphone.getTracks() ?? []) track.enabled = isOn;
}

/** Returns a function that measures the stream's loudness. @param {AudioContext} context @param {MediaStream} stream */
function meter(context, stream) {
  const analyser = new AnalyserNode(context, { fftSize: 512 });
  context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  return () => {
    analyser.getFloatTimeDomainData(samples);
    const sum = samples.reduce((total, sample) => total + sample * sample, 0);
    return Math.min(1, Math.sqrt(sum / samples.length) * 3);
  };
}

/** @param {any} event */
function receive(event) {
  switch (event.type) {
    case "session.created":
      send({ type: "session.update", session: { audio: { input: { transcription: {} } } } });
      break;
    case "input_audio_buffer.speech_started":
      isUserSpeaking = true;
      break;
    case "input_audio_buffer.speech_stopped":
      isUserSpeaking = false;
      break;
    case "output_audio_buffer.started":
      isSpeaking = true;
      break;
    case "output_audio_buffer.stopped":
    case "output_audio_buffer.cleared":
      isSpeaking = false;
      break;
    case "input_audio_buffer.committed":
      setTurn(event.item_id, "user", "", false);
      break;
    case "conversation.item.input_audio_transcription.completed":
      setTurn(event.item_id, "user", event.transcript, true);
      break;
    case "response.output_audio_transcript.delta":
      setTurn(event.item_id, "assistant", textOf(event.item_id) + event.delta, false);
      break;
    case "response.output_audio_transcript.done":
      setTurn(event.item_id, "assistant", event.transcript, true);
      break;
    case "tool":
      emit("tool", { ...event, type: "sonvik:tool" });
      break;
    case "error":
      if (event.error.code !== "response_cancel_not_active") emit("error", { message: event.error.message });
      break;
  }
}

/** @param {string} id */
function textOf(id) {
  return turns.find((turn) => turn.id === id)?.text ?? "";
}

/** @param {string} id @param {"user" | "assistant"} role @param {string} text @param {boolean} final */
function setTurn(id, role, text, final) {
  const index = turns.findIndex((turn) => turn.id === id);
  turns.splice(index < 0 ? turns.length : index, 1, { id, role, text, final });
  emit("transcript", { turns });
}
