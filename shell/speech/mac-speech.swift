// Dictation helper for macOS. `speech.ts` starts one process per dictation.
//
// Argument: the silence in milliseconds after which a dictation ends by itself; 0 listens until told.
// Output, one JSON object per line: {"ready":true}, {"partial":true,"text":…} with everything heard so far, and at the
// end {"partial":false,"text":…} with exit status 0, or {"error":…,"reason":…} with exit status 1.
// Input, one command per line: "finish" ends with the final text; "stop" and the end of the input exit at once.

import AVFoundation
import Foundation
import Speech

let endpoint = Double(CommandLine.arguments.dropFirst().first.flatMap { Int($0) } ?? 0) / 1000
/// How long the recogniser may take for its final result once the sound has ended.
let finalResultTimeout = 3.0

func write(_ line: [String: Any]) {
  guard let data = try? JSONSerialization.data(withJSONObject: line) else { return }
  FileHandle.standardOutput.write(data + Data("\n".utf8))
}

func fail(_ reason: String, _ message: String) -> Never {
  write(["error": message, "reason": reason])
  exit(1)
}

/// All members are used on the main queue only.
final class Dictation {
  private let engine = AVAudioEngine()
  private let request = SFSpeechAudioBufferRecognitionRequest()
  private var recognizer: SFSpeechRecognizer?
  private var task: SFSpeechRecognitionTask?
  private var silence: DispatchWorkItem?
  private var text = ""
  private var isListening = false
  private var hasAudioEnded = false
  private var isOver = false

  func start() {
    guard let recognizer = SFSpeechRecognizer() ?? SFSpeechRecognizer(locale: Locale(identifier: "en-US")),
      recognizer.isAvailable
    else { fail("engine-error", "Speech recognition isn't available for this Mac's language right now.") }
    self.recognizer = recognizer
    request.shouldReportPartialResults = true
    request.requiresOnDeviceRecognition = recognizer.supportsOnDeviceRecognition
    if #available(macOS 13, *) { request.addsPunctuation = true }

    let input = engine.inputNode
    let format = input.outputFormat(forBus: 0)
    guard format.sampleRate > 0, format.channelCount > 0 else {
      fail("no-microphone", "No microphone input is available.")
    }
    input.installTap(onBus: 0, bufferSize: 1024, format: format) { [request] buffer, _ in request.append(buffer) }
    engine.prepare()
    do {
      try engine.start()
    } catch {
      fail("mic-permission", "The microphone couldn't start: \(error.localizedDescription)")
    }
    isListening = true
    task = recognizer.recognitionTask(with: request) { result, error in
      DispatchQueue.main.async { self.receive(result, error) }
    }
    write(["ready": true])
  }

  private func receive(_ result: SFSpeechRecognitionResult?, _ error: Error?) {
    if isOver { return }
    if let result = result {
      text = result.bestTranscription.formattedString
      if result.isFinal { finish() }
      write(["partial": true, "text": text])
      if endpoint > 0 && !text.isEmpty { restartSilenceTimer() }
    }
    // An error also means that no speech was detected or that the connection dropped: keep what was heard.
    if error != nil { finish() }
  }

  private func restartSilenceTimer() {
    silence?.cancel()
    let timer = DispatchWorkItem { self.endAudio() }
    silence = timer
    DispatchQueue.main.asyncAfter(deadline: .now() + endpoint, execute: timer)
  }

  func endAudio() {
    if !isListening { exit(0) }
    if hasAudioEnded { return }
    hasAudioEnded = true
    silence?.cancel()
    engine.stop()
    engine.inputNode.removeTap(onBus: 0)
    request.endAudio()
    DispatchQueue.main.asyncAfter(deadline: .now() + finalResultTimeout) { self.finish() }
  }

  private func finish() -> Never {
    isOver = true
    write(["partial": false, "text": text])
    exit(0)
  }
}

let dictation = Dictation()

func withMicrophone(_ next: @escaping () -> Void) {
  switch AVCaptureDevice.authorizationStatus(for: .audio) {
  case .authorized:
    next()
  case .notDetermined:
    AVCaptureDevice.requestAccess(for: .audio) { isGranted in
      DispatchQueue.main.async {
        if !isGranted { fail("mic-permission", "Microphone access was not allowed.") }
        next()
      }
    }
  default:
    fail("mic-permission", "Microphone access is turned off for Orvane Zoravar.")
  }
}

Thread.detachNewThread {
  while let line = readLine() {
    switch line.trimmingCharacters(in: .whitespaces) {
    case "finish": DispatchQueue.main.async { dictation.endAudio() }
    case "stop": exit(0)
    default: break
    }
  }
  exit(0)
}

SFSpeechRecognizer.requestAuthorization { status in
  DispatchQueue.main.async {
    switch status {
    case .authorized: withMicrophone { dictation.start() }
    case .denied, .restricted:
      fail("speech-permission", "Speech Recognition access is turned off for Orvane Zoravar.")
    default: fail("speech-permission", "Speech Recognition access was not allowed.")
    }
  }
}

dispatchMain()
