/*
 * Describes and registers the training configuration and the commands around it. The request is an
 * `IImmediateCommand` like its response, not a plain `ICommand`.
 */
#include "protocol/lobby/TrainingConfig.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(TrainingConfig, (), (DefaultUnlockedProfessionals))
BOOST_DESCRIBE_STRUCT(GetTrainingConfigRequest, (IImmediateCommand), ())
BOOST_DESCRIBE_STRUCT(GetTrainingConfigResponse, (IImmediateCommand), (Config))
REGISTER_RECORD(TrainingConfig);
REGISTER_RECORD(GetTrainingConfigRequest);
REGISTER_RECORD(GetTrainingConfigResponse);
