#pragma once

/// Messages may lead to another scene; they do so from now on.
void answerSceneChanges();
