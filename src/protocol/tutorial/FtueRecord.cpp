/*
 * Describes the hint records, their slides and the request and response that fetch them to the
 * reflection layer, as plain data without behaviour.
 */
#include "protocol/tutorial/FtueRecord.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(FtueSlideContent, (), (AssetKey, Text))
BOOST_DESCRIBE_STRUCT(FtueRecord, (), (ID, Title, Slides))
REGISTER_RECORD(FtueSlideContent);
REGISTER_RECORD(FtueRecord);

BOOST_DESCRIBE_STRUCT(GetFtueRecordsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetFtueRecordsResponse, (IImmediateCommand), (Result, Records))
REGISTER_RECORD(GetFtueRecordsRequest);
REGISTER_RECORD(GetFtueRecordsResponse);
