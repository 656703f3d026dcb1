// The desktop driver for Windows. `driver.ts` starts it and describes its requests and results.
//
// Input: one request per line, a JSON object with `id` and `kind`. Output: {"id":…,"result":…} or {"id":…,"error":…}.
// When the input ends, it lets go of all keys and buttons and exits. The process is aware of each display's scale, so that
// all positions are physical pixels. The compiler that comes with Windows knows only C# 5.

using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Drawing;
using System.Drawing.Drawing2D;
using System.Drawing.Imaging;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;
using System.Web.Script.Serialization;
using System.Windows.Automation;
using System.Windows.Forms;
using Windows.Foundation;
using Windows.Graphics.Imaging;
using Windows.Media.Ocr;
using Windows.Storage.Streams;
using Point = System.Drawing.Point;
using Request = System.Collections.Generic.Dictionary<string, object>;
using Size = System.Drawing.Size;

static class Program
{
    [DllImport("user32.dll")]
    static extern bool SetProcessDpiAwarenessContext(IntPtr context);

    static void Main()
    {
        try { SetProcessDpiAwarenessContext(new IntPtr(-4)); }
        catch (EntryPointNotFoundException) { } // Older than Windows 10: all displays have one scale.
        JavaScriptSerializer json = new JavaScriptSerializer();
        json.MaxJsonLength = int.MaxValue;
        StreamReader input = new StreamReader(Console.OpenStandardInput(), new UTF8Encoding(false));
        StreamWriter output = new StreamWriter(Console.OpenStandardOutput(), new UTF8Encoding(false));
        output.AutoFlush = true;
        string line;
        while ((line = input.ReadLine()) != null)
        {
            Request request = json.Deserialize<Request>(line);
            Request response = new Request();
            response["id"] = request["id"];
            try { response["result"] = Handle(request); }
            catch (Exception error) { response["error"] = error.Message; }
            output.WriteLine(json.Serialize(response));
        }
        Input.ReleaseAll();
    }

    static object Handle(Request request)
    {
        switch ((string)request["kind"])
        {
            case "displays": return Picture.Displays().Select(Json.Area).ToArray();
            case "capture": return Picture.Capture(Json.Rectangle(request), Json.Int(request, "maxWidth"), Json.Int(request, "maxHeight"));
            case "readText": return ScreenText.Read(Json.Rectangle(request));
            case "windows": return Desktop.Windows();
            case "focusWindow": return Desktop.Focus(new IntPtr(Json.Int(request, "window")));
            case "controls": return Controls.List(new IntPtr(Json.Int(request, "window")));
            case "press": return Controls.Press(Json.Int(request, "control"));
            case "setValue": return Controls.SetValue(Json.Int(request, "control"), (string)request["text"]);
            case "focusControl": return Controls.Focus(Json.Int(request, "control"));
            case "pointer": return Input.Pointer(request);
            case "scroll": return Input.Scroll(Json.Int(request, "x"), Json.Int(request, "y"), Json.Int(request, "dx"), Json.Int(request, "dy"));
            case "typeText": return Input.TypeText((string)request["text"]);
            case "keys": return Input.Press(Json.Texts(request["keys"]));
            case "release": return Input.ReleaseAll();
            case "apps": return Apps.List();
            case "launch": return Apps.Launch((string)request["target"], (string)request["args"]);
            case "permissions": return new { screenRecording = true, accessibility = true };
        }
        throw new NotSupportedException("Unknown request: " + request["kind"]);
    }
}

static class Json
{
    public static readonly object Done = new { };

    public static int Int(Request request, string name)
    {
        return (int)Math.Round(Convert.ToDouble(request[name]));
    }

    public static Rectangle Rectangle(Request request)
    {
        return new Rectangle(Int(request, "x"), Int(request, "y"), Int(request, "w"), Int(request, "h"));
    }

    public static object Area(Rectangle area)
    {
        return new { x = area.X, y = area.Y, w = area.Width, h = area.Height };
    }

    public static string[] Texts(object list)
    {
        return ((System.Collections.IEnumerable)list).Cast<string>().ToArray();
    }
}

static class Picture
{
    public static Rectangle[] Displays()
    {
        return Screen.AllScreens.OrderByDescending(screen => screen.Primary).Select(screen => screen.Bounds).ToArray();
    }

    /// With several displays in the picture, each is outlined and numbered.
    public static object Capture(Rectangle area, int maxWidth, int maxHeight)
    {
        double scale = Math.Min(1, Math.Min(maxWidth / (double)area.Width, maxHeight / (double)area.Height));
        Size size = new Size(Math.Max(1, (int)Math.Round(area.Width * scale)), Math.Max(1, (int)Math.Round(area.Height * scale)));
        using (Bitmap whole = Take(area))
        using (Bitmap small = new Bitmap(size.Width, size.Height, PixelFormat.Format24bppRgb))
        using (Graphics graphics = Graphics.FromImage(small))
        using (MemoryStream file = new MemoryStream())
        {
            graphics.InterpolationMode = InterpolationMode.HighQualityBicubic;
            graphics.DrawImage(whole, 0, 0, size.Width, size.Height);
            Rectangle[] displays = Displays();
            if (displays.Count(area.Contains) > 1) Outline(graphics, displays, area, scale);
            ImageCodecInfo codec = ImageCodecInfo.GetImageEncoders().First(one => one.MimeType == "image/jpeg");
            EncoderParameters quality = new EncoderParameters(1);
            quality.Param[0] = new EncoderParameter(System.Drawing.Imaging.Encoder.Quality, 85L);
            small.Save(file, codec, quality);
            return new { image = Convert.ToBase64String(file.ToArray()), width = size.Width, height = size.Height };
        }
    }

    public static Bitmap Take(Rectangle area)
    {
        Bitmap bitmap = new Bitmap(area.Width, area.Height, PixelFormat.Format32bppArgb);
        using (Graphics graphics = Graphics.FromImage(bitmap)) graphics.CopyFromScreen(area.Location, Point.Empty, area.Size);
        return bitmap;
    }

    static void Outline(Graphics graphics, Rectangle[] displays, Rectangle area, double scale)
    {
        using (Pen pen = new Pen(Color.Magenta, 3))
        using (Font font = new Font("Segoe UI", 16, FontStyle.Bold, GraphicsUnit.Pixel))
        {
            for (int at = 0; at < displays.Length; at++)
            {
                float x = (float)((displays[at].X - area.X) * scale), y = (float)((displays[at].Y - area.Y) * scale);
                graphics.DrawRectangle(pen, x + 1, y + 1, (float)(displays[at].Width * scale) - 3, (float)(displays[at].Height * scale) - 3);
                graphics.FillRectangle(Brushes.Magenta, x, y, 90, 24);
                graphics.DrawString("Screen " + (at + 1), font, Brushes.White, x + 6, y + 2);
            }
        }
    }
}

/// Reads text with the recogniser of Windows, for the user's languages.
static class ScreenText
{
    public static object Read(Rectangle area)
    {
        OcrEngine engine = OcrEngine.TryCreateFromUserProfileLanguages();
        if (engine == null) throw new NotSupportedException("Windows has no text recognition for this user's languages");
        double scale = Math.Min(1, OcrEngine.MaxImageDimension / (double)Math.Max(area.Width, area.Height));
        using (Bitmap whole = Picture.Take(area))
        using (Bitmap fitting = new Bitmap(whole, (int)(area.Width * scale), (int)(area.Height * scale)))
        {
            OcrResult result = Wait(engine.RecognizeAsync(ToSoftwareBitmap(fitting)));
            return result.Lines.Select(line => Describe(line, area, scale)).ToArray();
        }
    }

    static object Describe(OcrLine line, Rectangle area, double scale)
    {
        double left = line.Words.Min(word => word.BoundingRect.X), top = line.Words.Min(word => word.BoundingRect.Y);
        double right = line.Words.Max(word => word.BoundingRect.X + word.BoundingRect.Width);
        double bottom = line.Words.Max(word => word.BoundingRect.Y + word.BoundingRect.Height);
        return new
        {
            text = line.Text,
            x = area.X + left / scale,
            y = area.Y + top / scale,
            w = (right - left) / scale,
            h = (bottom - top) / scale
        };
    }

    static SoftwareBitmap ToSoftwareBitmap(Bitmap bitmap)
    {
        using (MemoryStream file = new MemoryStream())
        {
            bitmap.Save(file, ImageFormat.Bmp);
            InMemoryRandomAccessStream stream = new InMemoryRandomAccessStream();
            DataWriter writer = new DataWriter(stream.GetOutputStreamAt(0));
            writer.WriteBytes(file.ToArray());
            Wait(writer.StoreAsync());
            Wait(writer.FlushAsync());
            BitmapDecoder decoder = Wait(BitmapDecoder.CreateAsync(stream));
            return Wait(decoder.GetSoftwareBitmapAsync(BitmapPixelFormat.Bgra8, BitmapAlphaMode.Premultiplied));
        }
    }

    /// The compiler's libraries have no awaiting of Windows Runtime tasks.
    static Result Wait<Result>(IAsyncOperation<Result> operation)
    {
        while (operation.Status == AsyncStatus.Started) Thread.Sleep(2);
        if (operation.Status == AsyncStatus.Error) throw operation.ErrorCode;
        return operation.GetResults();
    }
}

static class Desktop
{
    delegate bool WindowVisitor(IntPtr window, IntPtr parameter);

    [StructLayout(LayoutKind.Sequential)]
    struct Edges
    {
        public int Left, Top, Right, Bottom;
    }

    [DllImport("user32.dll")]
    static extern bool EnumWindows(WindowVisitor visitor, IntPtr parameter);
    [DllImport("user32.dll")]
    static extern bool IsWindowVisible(IntPtr window);
    [DllImport("user32.dll")]
    static extern bool IsIconic(IntPtr window);
    [DllImport("user32.dll", CharSet = CharSet.Unicode)]
    static extern int GetWindowText(IntPtr window, StringBuilder text, int length);
    [DllImport("user32.dll")]
    static extern uint GetWindowThreadProcessId(IntPtr window, out uint process);
    [DllImport("user32.dll")]
    static extern IntPtr GetForegroundWindow();
    [DllImport("user32.dll")]
    static extern bool SetForegroundWindow(IntPtr window);
    [DllImport("user32.dll")]
    static extern bool ShowWindow(IntPtr window, int command);
    [DllImport("user32.dll")]
    static extern int GetWindowLong(IntPtr window, int index);
    [DllImport("dwmapi.dll")]
    static extern int DwmGetWindowAttribute(IntPtr window, int attribute, out Edges value, int size);
    [DllImport("dwmapi.dll")]
    static extern int DwmGetWindowAttribute(IntPtr window, int attribute, out int value, int size);

    public static object Windows()
    {
        const int ExtendedStyle = -20, ToolWindow = 0x80, Cloaked = 14;
        List<object> windows = new List<object>();
        IntPtr focused = GetForegroundWindow();
        EnumWindows(delegate(IntPtr window, IntPtr parameter)
        {
            StringBuilder title = new StringBuilder(512);
            GetWindowText(window, title, title.Capacity);
            int cloaked;
            DwmGetWindowAttribute(window, Cloaked, out cloaked, sizeof(int));
            bool isTool = (GetWindowLong(window, ExtendedStyle) & ToolWindow) != 0;
            if (!IsWindowVisible(window) || cloaked != 0 || isTool || title.Length == 0) return true;
            Rectangle area = Area(window);
            windows.Add(new
            {
                id = window.ToInt64(),
                title = title.ToString(),
                app = NameOf(window),
                process = ProcessOf(window),
                isFocused = window == focused,
                x = area.X,
                y = area.Y,
                w = area.Width,
                h = area.Height
            });
            return true;
        }, IntPtr.Zero);
        return windows;
    }

    /// Windows lets only the process with the latest input choose the window in front; an Alt key press counts.
    public static object Focus(IntPtr window)
    {
        const int Restore = 9;
        if (IsIconic(window)) ShowWindow(window, Restore);
        Input.Press(new[] { "alt" });
        if (!SetForegroundWindow(window)) throw new InvalidOperationException("Windows did not bring that window to the front");
        return Json.Done;
    }

    /// Without the invisible border that Windows adds for resizing.
    static Rectangle Area(IntPtr window)
    {
        const int VisibleFrame = 9;
        Edges edges;
        DwmGetWindowAttribute(window, VisibleFrame, out edges, Marshal.SizeOf(typeof(Edges)));
        return Rectangle.FromLTRB(edges.Left, edges.Top, edges.Right, edges.Bottom);
    }

    static int ProcessOf(IntPtr window)
    {
        uint process;
        GetWindowThreadProcessId(window, out process);
        return (int)process;
    }

    static string NameOf(IntPtr window)
    {
        try { return Process.GetProcessById(ProcessOf(window)).ProcessName; }
        catch (ArgumentException) { return ""; } // It has just ended.
    }
}

/// The controls of the window that was listed last.
static class Controls
{
    const int MaxControls = 400;
    static readonly List<AutomationElement> known = new List<AutomationElement>();

    public static object List(IntPtr window)
    {
        known.Clear();
        List<object> controls = new List<object>();
        Condition shown = new AndCondition(
            new PropertyCondition(AutomationElement.IsOffscreenProperty, false),
            new PropertyCondition(AutomationElement.IsControlElementProperty, true));
        CacheRequest cache = new CacheRequest();
        foreach (AutomationProperty property in new[] {
            AutomationElement.NameProperty, AutomationElement.BoundingRectangleProperty, AutomationElement.IsEnabledProperty,
            AutomationElement.ControlTypeProperty, AutomationElement.IsPasswordProperty, ValuePattern.ValueProperty })
            cache.Add(property);
        using (cache.Activate())
        {
            foreach (AutomationElement element in AutomationElement.FromHandle(window).FindAll(TreeScope.Descendants, shown))
            {
                System.Windows.Rect area = element.Cached.BoundingRectangle;
                string role = element.Cached.ControlType.ProgrammaticName.Replace("ControlType.", "");
                if (area.IsEmpty || (element.Cached.Name == "" && (role == "Pane" || role == "Group" || role == "Custom"))) continue;
                known.Add(element);
                object value = element.Cached.IsPassword ? "" : element.GetCachedPropertyValue(ValuePattern.ValueProperty);
                controls.Add(new
                {
                    id = known.Count,
                    role = element.Cached.IsPassword ? "Password " + role : role,
                    name = element.Cached.Name,
                    value = value as string ?? "",
                    enabled = element.Cached.IsEnabled,
                    x = area.X,
                    y = area.Y,
                    w = area.Width,
                    h = area.Height
                });
                if (controls.Count == MaxControls) break;
            }
        }
        return controls;
    }

    public static object Press(int id)
    {
        AutomationElement element = Find(id);
        object pattern;
        if (element.TryGetCurrentPattern(InvokePattern.Pattern, out pattern)) ((InvokePattern)pattern).Invoke();
        else if (element.TryGetCurrentPattern(TogglePattern.Pattern, out pattern)) ((TogglePattern)pattern).Toggle();
        else if (element.TryGetCurrentPattern(SelectionItemPattern.Pattern, out pattern)) ((SelectionItemPattern)pattern).Select();
        else if (element.TryGetCurrentPattern(ExpandCollapsePattern.Pattern, out pattern)) ((ExpandCollapsePattern)pattern).Expand();
        else
        {
            System.Windows.Rect area = element.Current.BoundingRectangle;
            Input.Click((int)(area.X + area.Width / 2), (int)(area.Y + area.Height / 2));
        }
        return Json.Done;
    }

    public static object SetValue(int id, string text)
    {
        object pattern;
        if (!Find(id).TryGetCurrentPattern(ValuePattern.Pattern, out pattern)) throw new InvalidOperationException("That control takes no text");
        ((ValuePattern)pattern).SetValue(text);
        return Json.Done;
    }

    public static object Focus(int id)
    {
        Find(id).SetFocus();
        return Json.Done;
    }

    static AutomationElement Find(int id)
    {
        if (id < 1 || id > known.Count) throw new ArgumentException("That control is not known; list the controls again");
        return known[id - 1];
    }
}

static class Input
{
    const uint Mouse = 0, Keyboard = 1;
    const uint KeyUp = 2, Unicode = 4, Extended = 1;
    const uint Wheel = 0x800, HorizontalWheel = 0x1000;

    [StructLayout(LayoutKind.Sequential)]
    struct MouseInput
    {
        public int X, Y;
        public int Data;
        public uint Flags, Time;
        public IntPtr Extra;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct KeyInput
    {
        public ushort Key, Scan;
        public uint Flags, Time;
        public IntPtr Extra;
    }

    [StructLayout(LayoutKind.Explicit)]
    struct Either
    {
        [FieldOffset(0)] public MouseInput Mouse;
        [FieldOffset(0)] public KeyInput Key;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct Event
    {
        public uint Type;
        public Either Data;
    }

    [DllImport("user32.dll", SetLastError = true)]
    static extern uint SendInput(uint count, Event[] events, int size);
    [DllImport("user32.dll")]
    static extern bool SetCursorPos(int x, int y);
    [DllImport("user32.dll")]
    static extern bool GetCursorPos(out Point point);
    [DllImport("user32.dll", CharSet = CharSet.Unicode)]
    static extern short VkKeyScan(char character);

    static readonly Dictionary<string, uint[]> Buttons = new Dictionary<string, uint[]> {
        { "left", new uint[] { 2, 4 } }, { "right", new uint[] { 8, 16 } }, { "middle", new uint[] { 32, 64 } } };

    static readonly Dictionary<string, ushort> Keys = new Dictionary<string, ushort> {
        { "enter", 0x0D }, { "return", 0x0D }, { "escape", 0x1B }, { "esc", 0x1B }, { "tab", 0x09 }, { "backspace", 0x08 },
        { "delete", 0x2E }, { "insert", 0x2D }, { "space", 0x20 }, { "home", 0x24 }, { "end", 0x23 }, { "pageup", 0x21 },
        { "pagedown", 0x22 }, { "left", 0x25 }, { "up", 0x26 }, { "right", 0x27 }, { "down", 0x28 }, { "arrowleft", 0x25 },
        { "arrowup", 0x26 }, { "arrowright", 0x27 }, { "arrowdown", 0x28 }, { "ctrl", 0x11 }, { "control", 0x11 },
        { "alt", 0x12 }, { "shift", 0x10 }, { "win", 0x5B }, { "cmd", 0x5B }, { "meta", 0x5B }, { "capslock", 0x14 } };

    static readonly HashSet<ushort> ExtendedKeys = new HashSet<ushort> { 0x2E, 0x2D, 0x24, 0x23, 0x21, 0x22, 0x25, 0x26, 0x27, 0x28, 0x5B };
    static readonly List<ushort> heldKeys = new List<ushort>();
    static readonly List<string> heldButtons = new List<string>();

    /// After a click or a drag, the user gets the pointer back where it was.
    public static object Pointer(Request request)
    {
        Point before;
        GetCursorPos(out before);
        Point[] points = ((System.Collections.IEnumerable)request["points"]).Cast<Request>()
            .Select(point => new Point(Json.Int(point, "x"), Json.Int(point, "y"))).ToArray();
        SetCursorPos(points[0].X, points[0].Y);
        if (!request.ContainsKey("button") || request["button"] == null) return Json.Done;
        string button = (string)request["button"];
        int clicks = request.ContainsKey("clicks") && request["clicks"] != null ? Json.Int(request, "clicks") : 1;
        for (int count = 0; count < clicks; count++)
        {
            Hold(button);
            for (int at = 1; at < points.Length; at++) Glide(points[at - 1], points[at]);
            Release(button);
        }
        Thread.Sleep(30); // Some programs ask for the pointer's place only now.
        SetCursorPos(before.X, before.Y);
        return Json.Done;
    }

    public static void Click(int x, int y)
    {
        Point before;
        GetCursorPos(out before);
        SetCursorPos(x, y);
        Hold("left");
        Release("left");
        Thread.Sleep(30);
        SetCursorPos(before.X, before.Y);
    }

    public static object Scroll(int x, int y, int dx, int dy)
    {
        Point before;
        GetCursorPos(out before);
        SetCursorPos(x, y);
        if (dy != 0) SendMouse(Wheel, -dy);
        if (dx != 0) SendMouse(HorizontalWheel, dx);
        Thread.Sleep(30);
        SetCursorPos(before.X, before.Y);
        return Json.Done;
    }

    public static object TypeText(string text)
    {
        foreach (char character in text.Replace("\r\n", "\n"))
        {
            if (character == '\n') Press(new[] { "enter" });
            else
            {
                SendKey(0, character, Unicode);
                SendKey(0, character, Unicode | KeyUp);
            }
        }
        return Json.Done;
    }

    public static object Press(string[] names)
    {
        ushort[] keys = names.SelectMany(KeyCodes).ToArray();
        foreach (ushort key in keys)
        {
            heldKeys.Add(key);
            SendKey(key, '\0', Flags(key));
        }
        foreach (ushort key in keys.Reverse()) LetGo(key);
        return Json.Done;
    }

    public static object ReleaseAll()
    {
        foreach (ushort key in heldKeys.ToArray()) LetGo(key);
        foreach (string button in heldButtons.ToArray()) Release(button);
        return Json.Done;
    }

    /// A character such as "?" stands for the keys that write it.
    static IEnumerable<ushort> KeyCodes(string name)
    {
        ushort code;
        int number;
        if (Keys.TryGetValue(name, out code)) return new[] { code };
        if (name.Length > 1 && name[0] == 'f' && int.TryParse(name.Substring(1), out number) && number >= 1 && number <= 24)
            return new[] { (ushort)(0x6F + number) };
        short scan = name.Length == 1 ? VkKeyScan(name[0]) : (short)-1;
        if (scan == -1) throw new ArgumentException("There is no key named " + name);
        ushort key = (ushort)(scan & 0xFF);
        return (scan & 0x100) != 0 ? new[] { Keys["shift"], key } : new[] { key };
    }

    static void Glide(Point from, Point to)
    {
        const int Steps = 12;
        for (int step = 1; step <= Steps; step++)
        {
            SetCursorPos(from.X + (to.X - from.X) * step / Steps, from.Y + (to.Y - from.Y) * step / Steps);
            Thread.Sleep(15);
        }
    }

    static void Hold(string button)
    {
        heldButtons.Add(button);
        SendMouse(Buttons[button][0], 0);
    }

    static void Release(string button)
    {
        SendMouse(Buttons[button][1], 0);
        heldButtons.Remove(button);
    }

    static void LetGo(ushort key)
    {
        SendKey(key, '\0', Flags(key) | KeyUp);
        heldKeys.Remove(key);
    }

    static uint Flags(ushort key)
    {
        return ExtendedKeys.Contains(key) ? Extended : 0;
    }

    static void SendMouse(uint flags, int data)
    {
        Event input = new Event();
        input.Type = Mouse;
        input.Data.Mouse.Flags = flags;
        input.Data.Mouse.Data = data;
        Send(input);
    }

    static void SendKey(ushort key, char character, uint flags)
    {
        Event input = new Event();
        input.Type = Keyboard;
        input.Data.Key.Key = key;
        input.Data.Key.Scan = character;
        input.Data.Key.Flags = flags;
        Send(input);
    }

    /// Windows refuses input for programs that run as administrator.
    static void Send(Event input)
    {
        if (SendInput(1, new[] { input }, Marshal.SizeOf(typeof(Event))) == 0)
            throw new InvalidOperationException("Windows refused the input; the window may belong to an administrator");
    }
}

static class Apps
{
    const uint LeaveJob = 0x01000000;

    [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
    struct StartInfo
    {
        public int Size;
        public string Reserved, Desktop, Title;
        public int X, Y, Width, Height, Columns, Rows, Fill, Flags;
        public short Show, ReservedSize;
        public IntPtr ReservedData, Input, Output, Error;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct ProcessInfo
    {
        public IntPtr Process, Thread;
        public int ProcessId, ThreadId;
    }

    [DllImport("kernel32.dll", CharSet = CharSet.Unicode, SetLastError = true)]
    static extern bool CreateProcess(string program, StringBuilder commandLine, IntPtr processSecurity, IntPtr threadSecurity, bool inherits, uint flags, IntPtr environment, string folder, ref StartInfo start, out ProcessInfo info);
    [DllImport("kernel32.dll")]
    static extern bool CloseHandle(IntPtr handle);

    /// The Start menu's apps, Store apps included.
    public static object List()
    {
        List<object> apps = new List<object>();
        dynamic shell = Activator.CreateInstance(Type.GetTypeFromProgID("Shell.Application"));
        foreach (dynamic item in shell.NameSpace("shell:AppsFolder").Items())
        {
            // Store apps have no program that could be started with arguments.
            string program = item.ExtendedProperty("System.Link.TargetParsingPath") as string;
            bool isProgram = program != null && File.Exists(program);
            apps.Add(new { name = (string)item.Name, target = isProgram ? program : "shell:AppsFolder\\" + (string)item.Path });
        }
        return apps;
    }

    /// The app must not end together with the worker. The file manager starts it on its own behalf, but passes no arguments.
    public static object Launch(string target, string arguments)
    {
        string program = target.StartsWith("shell:") ? "explorer.exe" : target;
        string command = program == target ? arguments : target;
        StartInfo start = new StartInfo();
        start.Size = Marshal.SizeOf(typeof(StartInfo));
        ProcessInfo info;
        StringBuilder line = new StringBuilder("\"" + program + "\" " + command);
        if (!CreateProcess(null, line, IntPtr.Zero, IntPtr.Zero, false, LeaveJob, IntPtr.Zero, null, ref start, out info))
            throw new System.ComponentModel.Win32Exception(Marshal.GetLastWin32Error());
        CloseHandle(info.Process);
        CloseHandle(info.Thread);
        return Json.Done;
    }
}
