#include "menu/news/NewsFeedScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(NewsFeedScreen);

void NewsFeedScreen::Open() {}
