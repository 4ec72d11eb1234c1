#include "editor_windows/editor_fixture.h"

#include <QTimer>

static FixedAnswers& answersOf(MainFrame& frame) {
    auto answers = std::make_unique<FixedAnswers>(frame);
    FixedAnswers& user = *answers;
    frame.AnswerWith(std::move(answers));
    return user;
}

EditorTest::EditorTest() : user(answersOf(frame)) {
    frame.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&frame));
}

MacroWindow& EditorTest::Open(const std::string& name, const std::string& text) {
    folder.Write(name, text);
    frame.OpenFile(QString::fromStdString(folder.Path(name)));
    return Editor();
}

std::string EditorTest::ConsoleText() {
    if (!frame.Console()) return "";
    QTest::qWait(60);                   // it shows what came all at once
    QCoreApplication::processEvents();  // on a busy machine, that is still to come
    const TextLines& lines = frame.Console()->Pane().Text().Lines();
    return lines.TextIn({{}, lines.End()}, "\n");
}

void EditorTest::Run(const Steps& steps, Command command) {
    std::size_t next = 0;
    bool isBusy = false;
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, &timer, [&] {
        if (isBusy || frame.Host().GetRunState() != RunState::paused) return;
        isBusy = true;
        if (next < steps.size()) {
            steps[next++]();
        } else {
            frame.Execute(Command::stop);
        }
        isBusy = false;
    });
    timer.start(1);
    frame.Host().debugger.Halt();  // a user doesn't start the next run as fast
    frame.Execute(command);
    EXPECT_EQ(next, steps.size()) << "the macro paused less often than expected";
}

void EditorTest::WhileRunning(const std::function<void()>& step) {
    auto* timer = new QTimer(&frame);
    QObject::connect(timer, &QTimer::timeout, &frame, [this, timer, step] {
        if (frame.Host().GetRunState() != RunState::running) return;
        auto action = step;  // events of its own may delete the timer and all that this function holds
        timer->stop();
        timer->deleteLater();
        action();
    });
    timer->start(1);
}
