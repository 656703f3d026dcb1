// Dictation helper for Windows. `speech.ts` starts one process per dictation.
//
// Arguments: the silence in milliseconds after which a dictation ends by itself (0 listens until told), and optionally
// "offline", which skips the online recogniser.
// Output, one JSON object per line: {"ready":true,"engine":"online"} or "offline", {"partial":true,"text":…} with
// everything heard so far, and at the end {"partial":false,"text":…} with exit status 0, or {"error":…,"reason":…}
// with exit status 1.
// Input, one command per line: "finish" ends with the final text; "stop" and the end of the input exit at once.
//
// The compiler that comes with Windows knows only C# 5, and its libraries have no awaiting of Windows Runtime tasks.

using System;
using System.Globalization;
using System.IO;
using System.Text;
using System.Threading;
using Windows.Foundation;
using Windows.Media.SpeechRecognition;
using Offline = System.Speech.Recognition;

static class Program
{
    static int Main(string[] args)
    {
        int endpoint;
        if (args.Length == 0 || !int.TryParse(args[0], NumberStyles.Integer, CultureInfo.InvariantCulture, out endpoint))
            endpoint = 0;
        Transcript transcript = new Transcript(endpoint > 0);
        IEngine engine = Start(transcript, endpoint, args.Length > 1 && args[1] == "offline");

        string line;
        while ((line = Console.In.ReadLine()) != null)
        {
            string command = line.Trim();
            if (command == "finish") engine.Finish();
            else if (command == "stop") break;
        }
        Environment.Exit(0);
        return 0;
    }

    static IEngine Start(Transcript transcript, int endpoint, bool isOfflineWanted)
    {
        Exception onlineError = null;
        string reason = "engine-error";
        if (!isOfflineWanted)
        {
            try
            {
                IEngine online = new OnlineEngine(transcript, endpoint);
                transcript.Ready("online");
                return online;
            }
            catch (Exception error)
            {
                onlineError = error;
                reason = ReasonOf(error);
                // The offline recogniser would fail in the same way.
                if (reason == "mic-permission" || reason == "no-microphone") transcript.Fail(reason, error.Message);
            }
        }
        try
        {
            IEngine offline = new OfflineEngine(transcript, endpoint);
            transcript.Ready("offline");
            return offline;
        }
        catch (Exception error)
        {
            string message = onlineError == null ? error.Message : onlineError.Message + " / offline: " + error.Message;
            transcript.Fail(reason, message);
            throw;
        }
    }

    static string ReasonOf(Exception error)
    {
        switch (unchecked((uint)error.HResult))
        {
            case 0x80045509: return "speech-privacy"; // online speech recognition is turned off
            case 0x80070005: return "mic-permission";
            case 0x8004503A: return "no-microphone";
            default: return "engine-error";
        }
    }
}

interface IEngine
{
    /// Stops listening and ends the process with the final text.
    void Finish();
}

/// The words heard so far, and the only writer of the output. Whichever ends the dictation first wins.
sealed class Transcript
{
    readonly object gate = new object();
    readonly TextWriter output;
    readonly bool endsAfterPhrase;
    string committed = "";
    bool isOver;

    public Transcript(bool endsAfterPhrase)
    {
        this.endsAfterPhrase = endsAfterPhrase;
        output = new StreamWriter(Console.OpenStandardOutput(), new UTF8Encoding(false));
        output.NewLine = "\n";
    }

    public void Ready(string engine)
    {
        Write("{\"ready\":true,\"engine\":" + Quote(engine) + "}");
    }

    /// A guess at the phrase that is being spoken.
    public void Guess(string phrase)
    {
        lock (gate) Write("{\"partial\":true,\"text\":" + Quote(Join(committed, phrase)) + "}");
    }

    /// A finished phrase. On a call, one phrase is a turn.
    public void Hear(string phrase)
    {
        lock (gate)
        {
            committed = Join(committed, phrase);
            if (endsAfterPhrase) Finish();
            else Write("{\"partial\":true,\"text\":" + Quote(committed) + "}");
        }
    }

    public void Finish()
    {
        End("{\"partial\":false,\"text\":" + Quote(committed) + "}", 0);
    }

    public void Fail(string reason, string message)
    {
        End("{\"error\":" + Quote(message) + ",\"reason\":" + Quote(reason) + "}", 1);
    }

    void End(string line, int status)
    {
        lock (gate)
        {
            if (isOver) return;
            Write(line);
            isOver = true;
        }
        Environment.Exit(status);
    }

    void Write(string line)
    {
        lock (gate)
        {
            if (isOver) return;
            output.WriteLine(line);
            output.Flush();
        }
    }

    static string Join(string first, string second)
    {
        return (first.Trim() + " " + second.Trim()).Trim();
    }

    static string Quote(string text)
    {
        StringBuilder quoted = new StringBuilder("\"");
        foreach (char letter in text)
        {
            if (letter == '"') quoted.Append("\\\"");
            else if (letter == '\\') quoted.Append("\\\\");
            else if (letter == '\n') quoted.Append("\\n");
            else if (letter == '\r') quoted.Append("\\r");
            else if (letter == '\t') quoted.Append("\\t");
            else if (letter < ' ') quoted.Append("\\u").Append(((int)letter).ToString("x4", CultureInfo.InvariantCulture));
            else quoted.Append(letter);
        }
        return quoted.Append('"').ToString();
    }
}

/// The recogniser behind Windows voice typing. It needs online speech recognition to be turned on.
sealed class OnlineEngine : IEngine
{
    readonly Transcript transcript;
    readonly SpeechRecognizer recognizer = new SpeechRecognizer();
    /// Events of a failed start must not end the offline recogniser that replaces this one.
    volatile bool hasStarted;

    public OnlineEngine(Transcript transcript, int endpoint)
    {
        this.transcript = transcript;
        TimeSpan silence = TimeSpan.FromSeconds(endpoint > 0 ? 30 : 60);
        recognizer.Timeouts.InitialSilenceTimeout = silence;
        if (endpoint > 0) recognizer.Timeouts.EndSilenceTimeout = TimeSpan.FromMilliseconds(endpoint);
        recognizer.ContinuousRecognitionSession.AutoStopSilenceTimeout = silence;

        SpeechRecognitionResultStatus status = Wait(recognizer.CompileConstraintsAsync()).Status;
        if (status != SpeechRecognitionResultStatus.Success)
            throw new InvalidOperationException("Windows speech recognition could not start (" + status + ").");
        recognizer.HypothesisGenerated += OnHypothesis;
        recognizer.ContinuousRecognitionSession.ResultGenerated += OnResult;
        recognizer.ContinuousRecognitionSession.Completed += OnCompleted;
        Wait(recognizer.ContinuousRecognitionSession.StartAsync());
        hasStarted = true;
    }

    public void Finish()
    {
        try { Wait(recognizer.ContinuousRecognitionSession.StopAsync()); }
        catch (Exception) { } // it has stopped already
        transcript.Finish();
    }

    void OnHypothesis(SpeechRecognizer sender, SpeechRecognitionHypothesisGeneratedEventArgs args)
    {
        if (hasStarted) transcript.Guess(args.Hypothesis.Text);
    }

    void OnResult(SpeechContinuousRecognitionSession sender, SpeechContinuousRecognitionResultGeneratedEventArgs args)
    {
        bool isHeard = args.Result.Status == SpeechRecognitionResultStatus.Success;
        if (hasStarted && isHeard && !string.IsNullOrWhiteSpace(args.Result.Text)) transcript.Hear(args.Result.Text);
    }

    void OnCompleted(SpeechContinuousRecognitionSession sender, SpeechContinuousRecognitionCompletedEventArgs args)
    {
        if (!hasStarted) return;
        switch (args.Status)
        {
            case SpeechRecognitionResultStatus.Success:
            case SpeechRecognitionResultStatus.TimeoutExceeded:
            case SpeechRecognitionResultStatus.UserCanceled:
                transcript.Finish();
                break;
            case SpeechRecognitionResultStatus.MicrophoneUnavailable:
                transcript.Fail("no-microphone", "The microphone is unavailable.");
                break;
            default:
                transcript.Fail("engine-error", "Windows speech recognition stopped (" + args.Status + ").");
                break;
        }
    }

    static T Wait<T>(IAsyncOperation<T> operation)
    {
        using (ManualResetEvent done = new ManualResetEvent(false))
        {
            operation.Completed = delegate { done.Set(); };
            done.WaitOne();
        }
        return operation.GetResults(); // throws the operation's error
    }

    static void Wait(IAsyncAction action)
    {
        using (ManualResetEvent done = new ManualResetEvent(false))
        {
            action.Completed = delegate { done.Set(); };
            done.WaitOne();
        }
        action.GetResults();
    }
}

/// The desktop recogniser, which works without online speech recognition.
sealed class OfflineEngine : IEngine
{
    const int FinishTimeoutMs = 3000;

    readonly Transcript transcript;
    readonly Offline.SpeechRecognitionEngine recognizer = new Offline.SpeechRecognitionEngine();

    public OfflineEngine(Transcript transcript, int endpoint)
    {
        this.transcript = transcript;
        recognizer.LoadGrammar(new Offline.DictationGrammar());
        recognizer.SetInputToDefaultAudioDevice();
        recognizer.InitialSilenceTimeout = TimeSpan.FromSeconds(endpoint > 0 ? 30 : 60);
        if (endpoint > 0) recognizer.EndSilenceTimeout = TimeSpan.FromMilliseconds(endpoint);
        recognizer.SpeechHypothesized += delegate(object sender, Offline.SpeechHypothesizedEventArgs args)
        {
            transcript.Guess(args.Result.Text);
        };
        recognizer.SpeechRecognized += delegate(object sender, Offline.SpeechRecognizedEventArgs args)
        {
            if (!string.IsNullOrWhiteSpace(args.Result.Text)) transcript.Hear(args.Result.Text);
        };
        recognizer.RecognizeCompleted += delegate(object sender, Offline.RecognizeCompletedEventArgs args)
        {
            if (args.Error == null) transcript.Finish();
            else transcript.Fail("engine-error", args.Error.Message);
        };
        recognizer.RecognizeAsync(Offline.RecognizeMode.Multiple);
    }

    public void Finish()
    {
        recognizer.RecognizeAsyncStop();
        Thread.Sleep(FinishTimeoutMs); // completing earlier ends the process
        transcript.Finish();
    }
}
