/*
 * Describes the quotas' one field for reflection and registers the record.
 */
#include "protocol/progression/MilestoneQuotas.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MilestoneQuotas, (), (ResearchPoints))
REGISTER_RECORD(MilestoneQuotas);
