// The screens of a course, in the order in which a child meets them. Each has a file of its name in `app/`.
#pragma once

namespace app {

namespace creator_option {  // the choice between learning and creating a book
void create();
void exit();
}  // namespace creator_option

namespace tutorials {  // the choice of a level; each of the three levels has its own pack
void load();
void create();
void exit();
}  // namespace tutorials

namespace topics_layout {  // the topics of the open pack
void create();
void exit();
void packArrived();  // shows the topics again after a pack has been downloaded
}  // namespace topics_layout

namespace topic_contents_layout {  // the items of a topic: books to read, projects and quizzes
void create();
void exit();
}  // namespace topic_contents_layout

namespace launch_activity {  // opens the item that the child has chosen from the topic
void create();
void exit();
}  // namespace launch_activity

}  // namespace app
