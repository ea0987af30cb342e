// The screens of a course, in the order in which a child meets them. Each has a file of its name in `app/`.
#pragma once

namespace app {

namespace creator_option {  // learn, or create
void create();
void exit();
}  // namespace creator_option

namespace tutorials {  // three levels, a pack for each
void load();
void create();
void exit();
}  // namespace tutorials

namespace topics_layout {  // the topics of the open pack
void create();
void exit();
void packArrived();  // shows the topics again after a pack has been downloaded
}  // namespace topics_layout

namespace topic_contents_layout {  // the items to read, make and answer
void create();
void exit();
}  // namespace topic_contents_layout

namespace launch_activity {  // opens the library, the creator, the story machine or the quiz
void create();
void exit();
}  // namespace launch_activity

}  // namespace app
