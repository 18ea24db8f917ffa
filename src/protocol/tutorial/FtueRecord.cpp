#include "protocol/tutorial/FtueRecord.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(FtueSlideContent, (), (AssetKey, Text))
BOOST_DESCRIBE_STRUCT(FtueRecord, (), (ID, Title, Slides))
REGISTER_RECORD(FtueSlideContent);
REGISTER_RECORD(FtueRecord);
