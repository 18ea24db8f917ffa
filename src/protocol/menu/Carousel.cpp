/*
 * Describes the dashboard's carousel: pages of text, each with data for a game to start. Messages
 * is optional, so an answer without a list differs from one with an empty list.
 */
#include "protocol/menu/Carousel.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CarouselGameData, (), (GameMode, ScenarioId, TeamBuilderDeckId, Reward))
BOOST_DESCRIBE_STRUCT(CarouselMessage, (),
                      (Header, Title, Body, Footer, URL, AssetKeyArt, GameData))
BOOST_DESCRIBE_STRUCT(CarouselInfoRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CarouselInfoResponse, (IImmediateCommand), (Messages))
REGISTER_RECORD(CarouselGameData);
REGISTER_RECORD(CarouselMessage);
REGISTER_RECORD(CarouselInfoRequest);
REGISTER_RECORD(CarouselInfoResponse);
