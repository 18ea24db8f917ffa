/*
 * Registers the metric report and its empty answer, both flagged to stay out of the log and to be
 * ignored by the command session.
 */
#include "protocol/session/Metrics.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(LogMetricGaugeRequest, (ICommand), (Name, Value, Labels))
BOOST_DESCRIBE_STRUCT(LogMetricGaugeResponse, (IImmediateCommand), ())
REGISTER_RECORD(LogMetricGaugeRequest, DoNotLog, IgnoredByCommandSession,
                DoesNotTriggerConnectionWarning);
REGISTER_RECORD(LogMetricGaugeResponse, DoNotLog, IgnoredByCommandSession);
